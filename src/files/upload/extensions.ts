/** The extension of a file name in lower case; empty without a dot. */
export function fileNameExtension(name: string): string {
  const dot = name.lastIndexOf('.')
  return dot < 0
    ? ''
    : name
        .slice(dot + 1)
        .trim()
        .toLowerCase()
}

/** Takes extensions as people write them: ".MP3" is "mp3". */
export const normalizeExtensionList = (extensions: readonly string[]): ReadonlySet<string> =>
  new Set(extensions.map((each) => each.trim().toLowerCase().replace(/^\./, '')).filter(Boolean))
