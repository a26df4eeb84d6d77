import { mapPages } from '../document/pages.ts'
import type { CreativeDocument, DesignElement } from '../document/records.ts'
import type { StarterArtworkKey } from '../document/starterArtwork.ts'
import { createSamplePicture } from './pen.ts'
import { fitStarterText } from './starterLayouts.ts'

type ThemeGroup = 'Industries' | 'Seasons' | 'Holidays'

/**
 * A theme for layouts, such as an industry. It replaces their pictures and texts, but never colors
 * or fonts.
 */
export interface ArtworkTheme {
  key: string
  label: string
  group: ThemeGroup
  images: readonly [StarterArtworkKey, ...StarterArtworkKey[]]
  /**
   * The theme's headlines, one for each base style of the layouts: "studio", "editorial" and
   * "bold".
   */
  headlines: readonly [string, string, string]
  detail: string
}

/**
 * Returns a function that creates the themes of a group. Each has one picture and one headline. The
 * theme's key is the name of its picture, unless another one is given.
 */
const createThemeFactory =
  (group: ThemeGroup) =>
  (
    image: StarterArtworkKey,
    label: string,
    headline: string,
    key: string = image,
  ): ArtworkTheme => ({
    key,
    label,
    group,
    images: [image],
    headlines: [headline, headline, headline],
    detail: '[Your message for the occasion]\n[Date, details, and website]',
  })

const createSeasonTheme = createThemeFactory('Seasons')
const createHolidayTheme = createThemeFactory('Holidays')

export const ARTWORK_THEMES: readonly ArtworkTheme[] = [
  {
    key: 'technology',
    label: 'Technology / Software',
    group: 'Industries',
    images: ['technology', 'abstract'],
    headlines: [
      'Less busywork.\nMore progress.',
      'Software that\nkeeps up.',
      'BUILD WHAT\nCOMES NEXT.',
    ],
    detail: '[Your product and what it solves]\n[Start a trial or book a demo]',
  },
  {
    key: 'healthcare',
    label: 'Healthcare / Medical',
    group: 'Industries',
    images: ['healthcare', 'dental'],
    headlines: ['Care that\nlistens.', 'You’re in\ngood hands.', 'YOUR HEALTH\nCOMES FIRST.'],
    detail: '[Your practice and services]\n[Appointments and phone]',
  },
  {
    key: 'legal',
    label: 'Legal / Law',
    group: 'Industries',
    images: ['legal', 'legal_detail'],
    headlines: [
      'Clear advice\nwhen it counts.',
      'Someone\non your side.',
      'KNOW WHERE\nYOU STAND.',
    ],
    detail: '[Your practice areas]\n[Consultation and contact]',
  },
  {
    key: 'real_estate',
    label: 'Real Estate',
    group: 'Industries',
    images: ['real_estate', 'home'],
    headlines: ['Find the place\nthat fits.', 'Your new home\nis waiting.', 'WELCOME\nHOME.'],
    detail: '[Address or neighborhood]\n[Showing times and agent]',
  },
  {
    key: 'construction',
    label: 'Construction / Trades',
    group: 'Industries',
    images: ['home', 'interior'],
    headlines: [
      'Built to last.\nDone on time.',
      'Your home,\nin good hands.',
      'BUILT RIGHT\nFROM DAY ONE.',
    ],
    detail: '[Your trade and service area]\n[License and phone]',
  },
  {
    key: 'finance',
    label: 'Finance / Accounting',
    group: 'Industries',
    images: ['finance', 'finance_detail'],
    headlines: [
      'Numbers that\nmake sense.',
      'Know where\nyour money goes.',
      'PLAN AHEAD.\nREST EASY.',
    ],
    detail: '[Your services]\n[Book an intro call]',
  },
  {
    key: 'education',
    label: 'Education / Training',
    group: 'Industries',
    images: ['education', 'education_detail'],
    headlines: ['Learn it.\nUse it.', 'A good place\nto grow.', 'START\nLEARNING.'],
    detail: '[Course or program]\n[Start date and how to enroll]',
  },
  {
    key: 'marketing',
    label: 'Marketing / Creative Agency',
    group: 'Industries',
    images: ['marketing', 'abstract'],
    headlines: ['Ideas people\nremember.', 'Your story,\nwell told.', 'MAKE THEM\nLOOK TWICE.'],
    detail: '[What you make and who it’s for]\n[See our work or get in touch]',
  },
  {
    key: 'retail',
    label: 'Retail / E-Commerce',
    group: 'Industries',
    images: ['retail', 'retail_detail'],
    headlines: ['Just in.\nMade to last.', 'Things worth\nkeeping.', 'FRESH ON\nTHE SHELF.'],
    detail: '[Products or collection]\n[Store address or website]',
  },
  {
    key: 'nonprofit',
    label: 'Nonprofit / Association',
    group: 'Industries',
    images: ['nonprofit', 'nonprofit_detail'],
    headlines: ['Together,\nwe can.', 'Small steps.\nBig change.', 'LEND A HAND.\nCHANGE LIVES.'],
    detail: '[Your cause]\n[How to help or get involved]',
  },
  {
    key: 'general',
    label: 'General / Other',
    group: 'Industries',
    images: ['workspace', 'cafe'],
    headlines: [
      'Glad\nyou’re here.',
      'Made with care,\nclose to home.',
      'HERE FOR YOU\nEVERY DAY.',
    ],
    detail: '[What you offer]\n[Where and when to find you]',
  },
  createSeasonTheme('botanical', 'Spring', 'Spring is\nin bloom.', 'spring'),
  createSeasonTheme('summer', 'Summer', 'Longer days.\nBigger plans.'),
  createSeasonTheme('autumn', 'Fall / Autumn', 'Warm colors,\ncozy days.', 'fall'),
  createSeasonTheme('winter', 'Winter', 'Ready for\nthe cold.'),
  createHolidayTheme('new_year', 'New Year’s Day', 'New year,\nfresh start.'),
  createHolidayTheme('concord_day', 'Concord Day', 'Stronger\ntogether.'),
  createHolidayTheme('valentines', 'Valentine’s Day', 'With love,\nfrom all of us.'),
  createHolidayTheme('presidents_day', 'Presidents’ Day', 'Honoring our\npresidents.'),
  createHolidayTheme('easter', 'Easter', 'Wishing you a\nhappy Easter.'),
  createHolidayTheme('mothers_day', 'Mother’s Day', 'For everything\nshe does.'),
  createHolidayTheme('memorial_day', 'Memorial Day', 'Remember\nand honor.'),
  createHolidayTheme('juneteenth', 'Juneteenth', 'Freedom.\nCommunity.\nCelebration.'),
  createHolidayTheme('fathers_day', 'Father’s Day', 'Here’s to\nall the dads.'),
  createHolidayTheme('independence_day', 'Independence Day', 'Happy\nFourth of July.'),
  createHolidayTheme('labor_day', 'Labor Day', 'Thank you for\nyour hard work.'),
  createHolidayTheme('halloween', 'Halloween', 'All treats,\nno tricks.'),
  createHolidayTheme('veterans_day', 'Veterans Day', 'Thank you\nfor your service.'),
  createHolidayTheme('thanksgiving', 'Thanksgiving', 'Thankful\nfor you.'),
  createHolidayTheme('christmas', 'Christmas', 'Merry Christmas\nto you and yours.'),
  createHolidayTheme('hanukkah', 'Hanukkah', 'Light and joy\nthis Hanukkah.'),
  createHolidayTheme('kwanzaa', 'Kwanzaa', 'Joyous Kwanzaa\nto your family.'),
]

/** Names of the text objects that show the theme's `detail`. */
const DETAIL_NAMES = [
  'Promise',
  'Supporting copy',
  'Details',
  'Service details',
  'Service area',
  'Support',
  'Cover promise',
]
const CALL_TO_ACTION_NAMES = ['Action', 'Action label', 'Button label']

/**
 * Replaces the pictures and texts of a layout with those of a theme. `variant` selects the theme's
 * headline and first picture, so that layouts of different styles don't all look the same.
 */
export function applyArtworkTheme(
  document: CreativeDocument,
  key: string,
  variant: 0 | 1 | 2 = 0,
): CreativeDocument {
  const theme = ARTWORK_THEMES.find((each) => each.key === key)
  if (!theme) return document
  const { headlines, detail, group } = theme
  const getThemeTextForElement = (elementName: string): string | null => {
    if (elementName === 'Headline' || elementName === 'Cover headline') return headlines[variant]
    if (DETAIL_NAMES.includes(elementName)) return detail
    if (group === 'Industries') return null
    if (elementName === 'Badge copy') return '[EVENT DETAILS]'
    return CALL_TO_ACTION_NAMES.includes(elementName) ? '[DETAILS / WEBSITE]' : null
  }
  const replacePicture = createSamplePictureReplacer(theme, variant)
  const themedDocument = mapPages(document, (page) => ({
    ...page,
    elements: page.elements.map((element) => {
      if (element.type !== 'text') return replacePicture(element)
      const text = getThemeTextForElement(element.name)
      if (text === null) return element
      const isLongHeadline = headlines.includes(text) && text.split('\n').length > 2
      const fontScale = isLongHeadline ? 0.78 : 1
      return { ...element, text, font_size: (element.font_size || 24) * fontScale }
    }),
  }))
  return fitStarterText(prependThemeNameToTitle(theme, themedDocument))
}

/**
 * Applies a theme to an animated ad. Only the opening scene gets the theme's texts, and the user's
 * own photos are kept.
 */
export function applyAdArtworkTheme(document: CreativeDocument, key: string): CreativeDocument {
  const theme = ARTWORK_THEMES.find((each) => each.key === key)
  if (!theme) return document
  const replacePicture = createSamplePictureReplacer(theme, 0)
  const textByName: Readonly<Record<string, string>> = {
    Headline: theme.headlines[0],
    'Supporting copy': theme.detail,
  }
  const themedDocument = mapPages(document, (page) => {
    // The first page of a design is the document itself.
    const isOpeningScene = page === document
    const elements = page.elements.map((element) => {
      const text = isOpeningScene && element.type === 'text' && textByName[element.name]
      return text ? { ...element, text } : replacePicture(element)
    })
    return { ...page, elements }
  })
  return fitStarterText(prependThemeNameToTitle(theme, themedDocument))
}

/** Returns a function that replaces sample pictures with the pictures of a theme, in turn. */
function createSamplePictureReplacer({ images }: ArtworkTheme, firstImageIndex: number) {
  let count = firstImageIndex
  return (element: DesignElement): DesignElement =>
    element.type === 'image' && !element.file_id
      ? { ...element, image: createSamplePicture(images[count++ % images.length] ?? images[0]) }
      : element
}

const prependThemeNameToTitle = ({ label }: ArtworkTheme, document: CreativeDocument) => ({
  ...document,
  title: `${label} · ${document.title}`,
})
