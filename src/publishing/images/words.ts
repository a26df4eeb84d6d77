/** How the editor of image options speaks about them. */
export interface ImageWords {
  brand: string
  brandHelp: string
  /** The choice that leaves the brand kit to the service, with the name of the one that fits. */
  matchingBrand: (name: string) => string
  noMatchingBrand: string
  missingBrand: string
  brandName: (name: string) => string
  /** Stands there when the user has no brand kits; '' says nothing. */
  noBrands: string
  instructions: string
  references: string
  referencesHelp: string
  referencePicture: string
  topics: string
  topicsExample: string
  categories: Record<'style' | 'venue' | 'food' | 'music' | 'other', string>
}

export const ARTICLE_WORDS: ImageWords = {
  brand: 'Brand Kit',
  brandHelp:
    'Use your saved colors and visual style. Automatic uses a single matching kit for this website’s company. You can also choose another kit you own. Create kits in Creatives → Brand Kits. Font names guide the image’s appearance; generated lettering is not exact typesetting.',
  matchingBrand: (name) => `Use matching kit — ${name}`,
  noMatchingBrand: 'Automatic — use a matching kit if available',
  missingBrand: 'Saved kit unavailable — choose another',
  brandName: (name) => name,
  noBrands: '',
  instructions:
    'Leave blank to use the article topic and Brand Kit, or describe a look, mood and anything to avoid.',
  references: 'Inspiration images',
  referencesHelp:
    'Choose examples from Quorvin Files. References guide style, not the article’s facts or the identity of real people.',
  referencePicture: 'Selected inspiration',
  topics: 'Matching topics',
  topicsExample: 'e.g. dinner, pool',
  categories: {
    style: 'General style',
    venue: 'Venue',
    food: 'Food',
    music: 'Music',
    other: 'Matching topic',
  },
}
