import { applyBrandKit } from '../../../src/creatives/document/applyBrandKit.ts'
import type { BrandKit } from '../../../src/creatives/document/brand.ts'
import { starterDesignForKey } from '../../../src/creatives/templates/starterLayouts.ts'

/**
 * Creates sample templates: layouts that the company uses regularly, with its own colors and fonts.
 */
export const createSampleDesignTemplates = (brand: BrandKit) =>
  [
    ['Our offer of the month', 'social'],
    ['Card for new crew members', 'card--guide'],
  ].map(([title = '', key = '']) => ({ ...applyBrandKit(starterDesignForKey(key), brand), title }))
