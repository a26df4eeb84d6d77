/** Returns the extension of a file name in lowercase, or an empty string if it has none. */
export function fileNameExtension(name: string): string {
  const dot = name.lastIndexOf('.')
  return dot < 0
    ? ''
    : name
        .slice(dot + 1)
        .trim()
        .toLowerCase()
}

/** Normalizes extensions: ".MP3" becomes "mp3". */
export const normalizeExtensionList = (extensions: readonly string[]): ReadonlySet<string> =>
  new Set(extensions.map((each) => each.trim().toLowerCase().replace(/^\./, '')).filter(Boolean))
