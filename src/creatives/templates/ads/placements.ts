/** The places where an ad can be published, such as a feed, with the size that each requires. */
export const AD_PLACEMENTS = [
  {
    key: 'square',
    label: 'Square feed · Facebook / LinkedIn',
    width: 1080,
    height: 1080,
    note: 'MP4 for video placements; PNG for image placements.',
  },
  {
    key: 'portrait',
    label: 'Portrait feed · Facebook / LinkedIn',
    width: 1080,
    height: 1350,
    note: '4:5 MP4. Review placement cropping before publishing.',
  },
  {
    key: 'vertical',
    label: 'Vertical · TikTok / Reels / Stories',
    width: 1080,
    height: 1920,
    note: '9:16 MP4. Keep text clear of platform controls; preview in your ad account.',
  },
  {
    key: 'landscape',
    label: 'Landscape · LinkedIn / YouTube',
    width: 1920,
    height: 1080,
    note: '16:9 MP4 for video placements.',
  },
  {
    key: 'display',
    label: 'Google Display · 300 × 250',
    width: 300,
    height: 250,
    note: 'Google GIF export: 4 fps, once through, up to 30 seconds and 150 KB. Photo-heavy ads may need simplification.',
  },
] as const

/**
 * Because the list is `as const`, this is a union of its exact entries, and an added entry joins
 * the type by itself. `buildPhotoStory` derives the page shape from `width` and `height` alone and
 * puts `key` in the document title, so a new size needs numbers that suit one of the existing
 * shapes.
 */
export type AdPlacement = (typeof AD_PLACEMENTS)[number]
