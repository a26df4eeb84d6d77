/** A font family that designs can use, with the files that its letters come from. */
export interface FontCatalogEntry {
  family: string
  /** "serif", "sans-serif" or "monospace" */
  category: string
  source: string
  /** None for fonts that every device has. */
  faces: readonly FontFace[]
}

interface FontFace {
  url: string
  style: string
  weight: string
}

const system = (family: string, category: string): FontCatalogEntry => ({
  family,
  category,
  source: 'system',
  faces: [],
})

/** What can be chosen until the service has told more. */
export const SYSTEM_FONT_CATALOG: readonly FontCatalogEntry[] = [
  system('Arial', 'sans-serif'),
  system('Georgia', 'serif'),
  system('Verdana', 'sans-serif'),
  system('Trebuchet MS', 'sans-serif'),
  system('Times New Roman', 'serif'),
  system('Courier New', 'monospace'),
]
