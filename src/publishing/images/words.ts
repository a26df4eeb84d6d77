import type { ReferenceImageRule } from './options.ts'

/** Texts of the image options. They depend on what the images are for. */
export interface ImageWords {
  brand: string
  brandHelp: string
  /** Label of the automatic choice if there is a matching brand kit. */
  matchingBrand: (name: string) => string
  noMatchingBrand: string
  missingBrand: string
  formatBrandOption: (name: string) => string
  /** Shown to users without a brand kit. */
  noBrands?: string
  instructions: string
  instructionsExample: string
  instructionsHelp?: { text: string; examples: readonly string[] }
  references: string
  /**
   * `maxImages` is the number of example images that can be saved. `hasRules` is true if the user
   * can set for which content each image is used.
   */
  referencesHelp: (maxImages: number, hasRules: boolean) => string[]
  referenceLabel: string
  topics: string
  topicsExample: string
  categories: Record<ReferenceImageRule['category'], string>
}

export const ARTICLE_WORDS: ImageWords = {
  brand: 'Brand Kit',
  brandHelp:
    'Use your saved colors and visual style. Automatic uses a single matching kit for this website’s company. You can also choose another kit you own. Create kits in Creatives → Brand Kits. Font names guide the image’s appearance; generated lettering is not exact typesetting.',
  matchingBrand: (name) => `Use matching kit — ${name}`,
  noMatchingBrand: 'Automatic — use a matching kit if available',
  missingBrand: 'Saved kit unavailable — choose another',
  formatBrandOption: (name) => name,
  instructions: 'Image instructions (optional)',
  instructionsExample:
    'Leave blank to use the article topic and Brand Kit, or describe a look, mood and anything to avoid.',
  references: 'Inspiration images',
  referencesHelp: (maxImages, hasRules) => [
    'Choose examples from Quorvin Files. References guide style, not the article’s facts or the identity of real people.',
    hasRules
      ? `Save up to ${maxImages} examples and label when they apply. Each new article uses up to three relevant examples.`
      : 'Up to three examples can guide this image.',
    'To use a finished image unchanged, choose “Use an existing image as-is.”',
  ],
  referenceLabel: 'Selected inspiration',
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

/** Texts for editing the user's own image. Instructions are required for this. */
export const EDIT_WORDS: ImageWords = {
  ...ARTICLE_WORDS,
  instructions: 'Image instructions',
  instructionsExample: 'Describe what to change and what to keep.',
}

/** Texts of the image options for events that are imported from a calendar. */
export const EVENT_WORDS: ImageWords = {
  brand: 'Brand style',
  brandHelp:
    'Each image’s subject comes from the event’s title and description. A saved kit sets the colors and style, even if it’s linked to another company you manage. Automatic only uses a kit linked to this website’s company. Only you can see the kits you save. Create one in Creatives → Brand Kits. Guidance and references are optional.',
  matchingBrand: (name) => `Use matching Brand Kit — ${name}`,
  noMatchingBrand: 'Automatic — no matching kit',
  missingBrand: 'Saved Brand Kit unavailable — choose another',
  formatBrandOption: (name) => `Use Brand Kit — ${name}`,
  noBrands: 'No saved Brand Kits available for this user.',
  instructions: 'Image instructions (optional)',
  instructionsExample: 'Describe what you want, or use Help me describe my images below.',
  instructionsHelp: {
    text: 'Leave this blank to let Quorvin choose an image, or describe the look, mood, colors, and anything to avoid. Add event details to the calendar description instead.',
    examples: [
      'Natural photos with warm lighting. Vary the subject from event to event.',
      'Bold illustrated posters on dark backgrounds. No invented logos.',
      'Clean, simple compositions with plenty of room around the subject.',
    ],
  },
  references: 'Inspiration collection',
  referencesHelp: (maxImages) => [
    `Keep up to ${maxImages} examples. For each event, up to three relevant ones are chosen, within the image model’s limit.`,
    'Label each image by what it shows. To limit when it’s used, add topics separated by commas. If nothing else fits, Quorvin uses your general style and venue images.',
    'They guide the style, not a performer’s exact likeness. Where identity matters, use an unedited photo.',
  ],
  referenceLabel: 'Style reference',
  topics: 'Matching topics (optional)',
  topicsExample: 'e.g. prime rib, dinner',
  categories: {
    style: 'General style',
    venue: 'Venue atmosphere',
    food: 'Food',
    music: 'Music',
    other: 'Other / matching topic',
  },
}
