const FONTS: Readonly<Record<string, string>> = {
  regular: 'Clean sans',
  bold: 'Bold sans',
  serif: 'Serif',
  mono: 'Monospace',
}

/** Returns the display name of a caption font. Fonts without an entry keep their own name. */
export function getFontDisplayName(font: string | null | undefined): string {
  if (!font) return 'Clean sans'
  return Object.hasOwn(FONTS, font) ? (FONTS[font] ?? font) : font
}

/** Returns the display name of a voice. "quorvin" is the service's name for the default voice. */
export const getVoiceDisplayName = (voice: string | null | undefined): string => {
  const name = voice || 'quorvin'
  return name.charAt(0).toUpperCase() + name.slice(1)
}
