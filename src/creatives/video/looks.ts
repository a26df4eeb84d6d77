const FONTS: Readonly<Record<string, string>> = {
  regular: 'Clean sans',
  bold: 'Bold sans',
  serif: 'Serif',
  mono: 'Monospace',
}

/** What a caption's font is called; those with a name of their own keep it. */
export const fontName = (font: string | null | undefined): string =>
  font ? (Object.hasOwn(FONTS, font) ? (FONTS[font] ?? font) : font) : 'Clean sans'

/** "quorvin" is the service's own word. */
export const voiceName = (voice: string | null | undefined): string => {
  const name = voice || 'quorvin'
  return name.charAt(0).toUpperCase() + name.slice(1)
}
