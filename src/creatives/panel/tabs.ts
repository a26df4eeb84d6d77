/**
 * The tabs of the Creatives panel in their order. The assistant uses the keys, users see the
 * labels.
 */
export const CREATIVE_TABS = {
  Home: 'Home',
  Media: 'Images',
  Designs: 'Designs',
  Video: 'Video',
  Prototypes: 'Web & App MockUps',
  '3D & Print': '3D Printing',
  'Brand kits': 'Brand Kits',
  Templates: 'Templates',
} as const

export type TabKey = keyof typeof CREATIVE_TABS
