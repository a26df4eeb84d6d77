export { brandPalette, type BrandKit } from './document/brand.ts'
export type { SavedItem } from './items/records.ts'
export { BrandKitPicker, DesignReview } from './pieces.ts'
export { hearResults, results } from './results.ts'
