export interface DesignFormat {
  key: string
  name: string
  width: number
  height: number
}

/** The formats for new designs. */
export const DESIGN_FORMATS = [
  { key: 'social', name: 'Social campaign', width: 1080, height: 1080 },
  { key: 'story', name: 'Story / vertical ad', width: 1080, height: 1920 },
  { key: 'card', name: 'Business card · front & back', width: 336, height: 192 },
  { key: 'letter', name: 'Letterhead · US Letter', width: 816, height: 1056 },
  { key: 'a4', name: 'Letterhead · A4', width: 794, height: 1123 },
  { key: 'brochure', name: 'Trifold brochure · two sides', width: 1056, height: 816 },
  { key: 'newsletter', name: 'Newsletter concept', width: 816, height: 1056 },
  { key: 'logo', name: 'Logo concept', width: 1080, height: 1080 },
  { key: 'tray', name: 'Tray card / table sign', width: 672, height: 480 },
  { key: 'web', name: 'Website concept · desktop & mobile', width: 1440, height: 1000 },
  { key: 'portrait', name: 'Portrait social post', width: 1080, height: 1350 },
  { key: 'landscape', name: 'Landscape social graphic', width: 1920, height: 1080 },
  { key: 'hero', name: 'Website hero graphic', width: 1920, height: 1080 },
  { key: 'banner', name: 'Website promotional banner', width: 1600, height: 400 },
  { key: 'flyer', name: 'Flyer · US Letter', width: 816, height: 1056 },
  { key: 'poster', name: 'Poster · 18 × 24 in', width: 1728, height: 2304 },
  { key: 'menu', name: 'Menu · US Letter', width: 816, height: 1056 },
  { key: 'invitation', name: 'Invitation · 5 × 7 in', width: 480, height: 672 },
  { key: 'presentation', name: 'Business presentation · 16:9', width: 1920, height: 1080 },
] as const satisfies DesignFormat[]

export type DesignFormatKey = (typeof DESIGN_FORMATS)[number]['key']

const FORMAT_PATTERN =
  /\b(?:(?<flyer>flyer)|(?<poster>poster)|(?<menu>menu)|(?<invitation>invitation)|(?<brochure>brochure)|(?<logo>logo)|(?<tray>(?:table|yard) sign)|(?<letter>letterhead)|(?<card>business card)|(?<presentation>presentation|slides)|(?<social>post\b))/i

/**
 * Matches phrases about the content or topic of a design, such as "with our logo". They are removed
 * from a brief before searching it for a format, so that their words aren't mistaken for one.
 */
const SUBJECT_PATTERN = /\b(?:with|about|for|and|on) (?!an? )(?:(?:our|my|the|new) )*\w+/gi

/**
 * Finds the first design format that a brief asks for, such as "flyer" in "A flyer for our open
 * house".
 */
export function findDesignFormatInBrief(
  brief: string,
): (typeof DESIGN_FORMATS)[number] | undefined {
  const matches = FORMAT_PATTERN.exec(brief.replace(SUBJECT_PATTERN, ''))?.groups ?? {}
  return DESIGN_FORMATS.find(({ key }) => matches[key])
}
