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

const createSystemFont = (family: string, category: string): FontCatalogEntry => ({
  family,
  category,
  source: 'system',
  faces: [],
})

/** Fonts that designs can use until the list from the service has loaded. */
export const SYSTEM_FONT_CATALOG: readonly FontCatalogEntry[] = [
  createSystemFont('Arial', 'sans-serif'),
  createSystemFont('Georgia', 'serif'),
  createSystemFont('Verdana', 'sans-serif'),
  createSystemFont('Trebuchet MS', 'sans-serif'),
  createSystemFont('Times New Roman', 'serif'),
  createSystemFont('Courier New', 'monospace'),
]
