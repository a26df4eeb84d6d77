import { applyBrandKit } from '../../../src/creatives/document/applyBrandKit.ts'
import type { BrandKit } from '../../../src/creatives/document/brand.ts'
import { starterDesignForKey } from '../../../src/creatives/templates/starterLayouts.ts'

/** Layouts that the company uses regularly, in its own style. */
export const createSampleTemplates = (brand: BrandKit) =>
  [
    ['Our offer of the month', 'social'],
    ['Card for new crew members', 'card--guide'],
  ].map(([title = '', key = '']) => ({ ...applyBrandKit(starterDesignForKey(key), brand), title }))
