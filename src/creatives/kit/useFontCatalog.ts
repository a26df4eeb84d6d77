import { SYSTEM_FONT_CATALOG, type FontCatalogEntry } from '../document/fonts.ts'
import { useWorkspace } from '../items/useItems.ts'

/** The font families to choose from. */
export const useFontCatalog = (): readonly FontCatalogEntry[] =>
  useWorkspace().data?.fonts ?? SYSTEM_FONT_CATALOG
