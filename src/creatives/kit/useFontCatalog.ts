import { SYSTEM_FONT_CATALOG, type FontCatalogEntry } from '../document/fonts.ts'
import { useWorkspace } from '../items/useItems.ts'

/** Returns the font families that designs can use. */
export const useFontCatalog = (): readonly FontCatalogEntry[] =>
  useWorkspace().data?.fonts ?? SYSTEM_FONT_CATALOG
