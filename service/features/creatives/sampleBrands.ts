/*
 * Builds three brand kits, to show how much or how little a kit can contain. The first one has a
 * full library with a palette, type rules and guidelines, whereas the other two only have the
 * basic fields. Its palette repeats the codes in its list of colors and adds names, roles and
 * print values, so both have to be changed together.
 */
import type { BrandKit } from '../../../src/creatives/document/brand.ts'

/** The company's own brand kits, and one that it has created for a customer. */
export const createSampleBrands = ({
  logo,
  bakery,
}: {
  /**
   * File ID of the logo. The first kit uses it twice, as its logo and as an asset in its library.
   */
  logo: number
  /** Company ID of the bakery, a customer for which one of the brand kits was created. */
  bakery: number | null
}): (BrandKit & { saves: number })[] => [
  {
    saves: 3,
    name: 'Brightwater brand',
    company_id: null,
    colors: ['#16324f', '#f5a623', '#f7f4ee', '#8aa1b1'],
    heading_font: 'Lato',
    body_font: 'Lato',
    logo_file_id: logo,
    asset_ids: [],
    questionnaire: { design_words: 'Solid, friendly, nothing shiny' },
    notes: '',
    library: {
      assets: [
        {
          file_id: logo,
          title: 'Brightwater logo',
          category: 'logo',
          role: 'primary',
          notes: 'For letters and our website.',
        },
      ],
      palette: [
        createBrandColor('#16324f', 'Slate blue', 'primary', { cmyk: [90, 70, 40, 35] }),
        createBrandColor('#f5a623', 'Copper', 'accent', { pantone: '137 C' }),
        createBrandColor('#f7f4ee', 'Plaster', 'background'),
        createBrandColor('#8aa1b1', 'Rain', 'secondary'),
      ],
      typography: { hierarchy: 'One heading, followed by plain text.', bold: 'For prices only.' },
      messaging: {
        tagline: 'Dry by tonight.',
        tone: 'Short and friendly. No superlatives.',
      },
      guidelines: {
        clear_space: 'The height of the ridge on every side.',
        donts: 'Never on a photo of shingles.',
      },
      identity: { photography: 'Finished roofs in daylight, with people.' },
    },
  },
  {
    saves: 1,
    name: 'Milton Bakery',
    company_id: bakery,
    colors: ['#5b3422', '#d98a3d', '#fff8ec'],
    heading_font: 'Georgia',
    body_font: 'Verdana',
    logo_file_id: null,
    asset_ids: [],
    questionnaire: {},
    notes: 'For the sign above the new gutters.',
  },
  {
    saves: 1,
    name: 'Gutter crew',
    company_id: null,
    colors: ['#2f5d50'],
    heading_font: 'Arial',
    body_font: 'Arial',
    logo_file_id: null,
    asset_ids: [],
    questionnaire: {},
    notes: '',
  },
]

/**
 * Type of a single palette entry. The library and its palette are both optional in a kit, so each
 * has to be made non-nullable before its items can be looked up.
 */
type Color = NonNullable<NonNullable<BrandKit['library']>['palette']>[number]

/**
 * Fills in the print fields that most samples don't need. The extra fields come last, so 'Copper'
 * replaces the empty pantone with '137 C' but keeps cmyk as null.
 */
function createBrandColor(
  hex: string,
  name: string,
  role: Color['role'],
  extraFields: Partial<Color> = {},
): Color {
  return { hex, name, role, pantone: '', cmyk: null, print_notes: '', ...extraFields }
}
