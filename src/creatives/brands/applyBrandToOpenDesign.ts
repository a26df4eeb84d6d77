import { waitForAllPromises } from '../../lib/waitForAllPromises.ts'
import { applyBrandKit } from '../document/applyBrandKit.ts'
import type { BrandKit } from '../document/brand.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import type { StudioCore } from '../panel/createStudioCore.ts'
import { loadCreativeFont } from '../render/fonts.ts'

/**
 * Applies the colors and fonts of a brand kit to the open design, as one step that can be undone.
 */
export async function applyBrandToOpenDesign(
  { design }: Pick<StudioCore, 'design'>,
  kit: BrandKit,
  catalog: readonly FontCatalogEntry[],
): Promise<void> {
  await loadBrandFonts(kit, catalog)
  design.endGesture()
  const { document, readOnly, viewedVersion } = design.getState()
  if (!document || readOnly) throw new Error('Open a design first, then apply the brand.')
  if (viewedVersion)
    throw new Error('Return to the current version of your design, then apply the brand.')
  design.change(applyBrandKit(document, kit))
}

export const loadBrandFonts = (
  { heading_font, body_font }: Pick<BrandKit, 'heading_font' | 'body_font'>,
  catalog: readonly FontCatalogEntry[],
): Promise<unknown> =>
  waitForAllPromises([heading_font, body_font].map((family) => loadCreativeFont(family, catalog)))
