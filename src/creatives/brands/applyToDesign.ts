import { applyBrandKit } from '../document/applyBrandKit.ts'
import type { BrandKit } from '../document/brand.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import type { StudioCore } from '../panel/createStudio.ts'
import { loadCreativeFont } from '../render/fonts.ts'

/**
 * Gives the open design the look of a kit, as one step that can be undone. False when there is none
 * that can be changed by the time its fonts are there.
 */
export async function applyToDesign(
  { design }: Pick<StudioCore, 'design'>,
  kit: BrandKit,
  catalog: readonly FontCatalogEntry[],
): Promise<boolean> {
  await loadBrandFonts(kit, catalog)
  design.settle()
  const { document, resting, viewed } = design.getState()
  if (!document || resting || viewed) return false
  design.change(applyBrandKit(document, kit))
  return true
}

export const loadBrandFonts = (
  { heading_font, body_font }: Pick<BrandKit, 'heading_font' | 'body_font'>,
  catalog: readonly FontCatalogEntry[],
): Promise<unknown> =>
  Promise.all([heading_font, body_font].map((family) => loadCreativeFont(family, catalog)))
