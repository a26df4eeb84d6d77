import { SYSTEM_FONT_CATALOG, type FontCatalogEntry } from '../document/fonts.ts'
import { useCreativeWorkspace } from '../items/useCreativeWorkspace.ts'

/** Returns the font families that designs can use. */
export const useFontCatalog = (): readonly FontCatalogEntry[] =>
  useCreativeWorkspace().data?.fonts ?? SYSTEM_FONT_CATALOG
