import { normalizeForSearch } from '../../lib/text.ts'
export interface StarterArtwork {
  key: string
  name: string
  /** URL of the stock picture. */
  src: string
  /** Words by which the picture can be found, in addition to its name. */
  tags: string
}

const LABELS = {
  home: ['Craftsman home', 'roofing construction trades home services real estate house'],
  interior: ['Sunlit living room', 'cleaning interiors home services construction'],
  cafe: ['Coffee & croissant', 'cafe restaurant food hospitality breakfast'],
  botanical: ['Painted spring botanicals', 'spring flowers floral wellness illustration'],
  workspace: ['Bright studio workspace', 'business office meeting consulting'],
  abstract: ['Sculptural color & curves', 'abstract creative background technology marketing'],
  technology: ['Technology workspace', 'software technology business'],
  healthcare: ['Healthcare & wellness', 'healthcare medical practice care'],
  dental: ['Dental care', 'dentist dental healthcare clinic'],
  legal: ['Legal practice', 'law legal attorney office'],
  legal_detail: ['Legal details', 'law legal attorney detail'],
  real_estate: ['A place to call home', 'real estate house property realtor'],
  finance: ['Financial planning', 'finance accounting business'],
  finance_detail: ['Financial details', 'finance accounting detail'],
  education: ['A place to learn', 'education training school learning'],
  education_detail: ['Learning details', 'education training school detail'],
  marketing: ['Creative studio', 'marketing creative agency design'],
  retail: ['Retail collection', 'retail ecommerce shopping products'],
  retail_detail: ['Retail details', 'retail ecommerce shopping products detail'],
  nonprofit: ['Community together', 'nonprofit association community volunteering'],
  nonprofit_detail: ['Community details', 'nonprofit association community detail'],
  summer: ['Summer sunshine', 'summer season sunshine'],
  autumn: ['Autumn warmth', 'autumn fall season'],
  winter: ['Winter wonder', 'winter snow season'],
  new_year: ['New Year’s celebration', 'new year holiday celebration'],
  valentines: ['Valentine’s Day', 'valentine holiday love hearts'],
  concord_day: ['Concord Day', 'concord holiday service'],
  presidents_day: ['Presidents’ Day', 'presidents holiday america'],
  easter: ['Easter', 'easter spring holiday'],
  mothers_day: ['Mother’s Day', 'mother mom holiday'],
  memorial_day: ['Memorial Day', 'memorial remembrance holiday'],
  fathers_day: ['Father’s Day', 'father dad holiday'],
  juneteenth: ['Juneteenth', 'juneteenth freedom holiday community'],
  independence_day: ['Independence Day', 'independence july fourth 4th holiday america'],
  labor_day: ['Labor Day', 'labor holiday workers'],
  halloween: ['Halloween', 'halloween autumn fall holiday'],
  veterans_day: ['Veterans Day', 'veterans remembrance holiday'],
  thanksgiving: ['Thanksgiving', 'thanksgiving autumn fall holiday'],
  christmas: ['Christmas', 'christmas winter holiday'],
  hanukkah: ['Hanukkah', 'hanukkah chanukah winter holiday'],
  kwanzaa: ['Kwanzaa', 'kwanzaa winter holiday community'],
} as const satisfies Record<string, readonly [name: string, tags: string]>

export type StarterArtworkKey = keyof typeof LABELS

/** The stock pictures that are included with the app. */
export const STARTER_ARTWORK: readonly (StarterArtwork & { key: StarterArtworkKey })[] =
  Object.entries(LABELS).map(([key, [name, tags]]) => ({
    key: key as StarterArtworkKey,
    name,
    src: starterArtworkUrl(key as StarterArtworkKey),
    tags,
  }))

export function starterArtworkUrl(key: StarterArtworkKey): string {
  return `/api/creatives/starter-artwork/${key}?v=110`
}

/**
 * Name of a stock picture in a design. Together with the URL, it identifies pictures that still
 * have to be copied to the user's files.
 */
export const sampleArtworkName = (key: StarterArtworkKey): string => `Quorvin sample: ${key}`

/**
 * Finds the stock pictures whose name or tags contain every word of the search. Parts of words
 * match, too: "profit" finds "nonprofit".
 */
export function searchStarterArtwork(search: string): typeof STARTER_ARTWORK {
  const words = normalizeForSearch(search).trim().split(/\s+/)
  return STARTER_ARTWORK.filter(({ name, tags }) => {
    const text = normalizeForSearch(`${name} ${tags}`)
    return words.every((word) => text.includes(word))
  })
}
