/** A font family for designs, with its font files. */
export interface FontCatalogEntry {
  family: string
  /** "serif", "sans-serif" or "monospace" */
  category: string
  source: string
  /** The font files of the family. Empty for system fonts. */
  faces: readonly FontFace[]
}

interface FontFace {
  url: string
  style: string
  weight: string
}

const createSystemFontEntry = (family: string, category: string): FontCatalogEntry => ({
  family,
  category,
  source: 'system',
  faces: [],
})

/** Fonts that designs can use until the list from the service has loaded. */
export const SYSTEM_FONT_CATALOG: readonly FontCatalogEntry[] = [
  createSystemFontEntry('Arial', 'sans-serif'),
  createSystemFontEntry('Georgia', 'serif'),
  createSystemFontEntry('Verdana', 'sans-serif'),
  createSystemFontEntry('Trebuchet MS', 'sans-serif'),
  createSystemFontEntry('Times New Roman', 'serif'),
  createSystemFontEntry('Courier New', 'monospace'),
]
