import { brandPalette, type BrandKit } from '../../../../creatives/index.ts'
import { ARTWORK_SLOTS } from '../page/design.ts'
import type { Design } from '../page/readDesign.ts'
import { TEXT_KINDS } from './textStyles.ts'

/** Returns the colors, fonts and layout of a design, without its images. */
export function getDesignWithoutArtwork(design: Design): Design {
  const slots: readonly string[] = ARTWORK_SLOTS.map(({ slot }) => slot)
  return Object.fromEntries(Object.entries(design).filter(([name]) => !slots.includes(name)))
}

/** Returns the design of a document with the colors and fonts of a brand kit. */
export function applyBrandKitToDesign(design: Design, kit: BrandKit): Design {
  const { accent, text: text_color } = brandPalette(kit)
  const typography = Object.fromEntries(
    TEXT_KINDS.map(({ value: kind }) => {
      const family = kind === 'headings' ? kit.heading_font : kit.body_font
      return [kind, { ...design.typography?.[kind], family }]
    }),
  )
  return { ...design, accent, text_color, typography }
}
