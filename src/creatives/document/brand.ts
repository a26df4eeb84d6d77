/**
 * A brand kit: the colors, fonts, logos and texts that define how the designs of a business look.
 */
export interface BrandKit {
  name: string
  company_id: number | null
  /** The colors of the brand, from 1 to 12, as "#rrggbb". */
  colors: string[]
  heading_font: string
  body_font: string
  logo_file_id: number | null
  /**
   * Additional files of old kits, which have no `library`. Use `brandAssets` to read the files of
   * any kit.
   */
  asset_ids: number[]
  questionnaire: Record<string, string>
  notes: string
  /** The kit's assets, colors and texts. Parts can be missing, so use `brandLibrary` to read it. */
  library?: Partial<BrandKitLibrary> | undefined
}

export interface BrandKitLibrary {
  assets: BrandAsset[]
  palette: BrandColor[]
  typography: BrandTexts
  guidelines: BrandTexts
  messaging: BrandTexts
  identity: BrandTexts
}

export type BrandTexts = Record<string, string>

export type BrandAssetCategory = keyof typeof BRAND_ASSET_ROLES

/** A file or a saved design that belongs to a brand kit. */
export interface BrandAsset {
  file_id?: number
  design_id?: number
  revision?: number
  title: string
  category: BrandAssetCategory
  role: string
  notes: string
  /** File ID of a picture that is displayed as a preview of the asset, instead of its own file. */
  preview_file_id?: number | null
}

/** An asset of a brand kit, with the details of its file from the service. */
export interface ResolvedBrandAsset extends BrandAsset {
  mime?: string | null
  size?: number | null
  /** False if the asset's file was deleted or changed. */
  available?: boolean
}

type BrandColorRole = 'primary' | 'secondary' | 'accent' | 'background' | 'text'

export interface BrandColor {
  hex: string
  name: string
  role: BrandColorRole
  pantone: string
  /** Color values for print, in percent: cyan, magenta, yellow and black. */
  cmyk: [number, number, number, number] | null
  print_notes: string
}

/** The possible roles of a brand kit's assets in each category, with their labels. */
export const BRAND_ASSET_ROLES = {
  logo: {
    primary: 'Primary logo',
    secondary: 'Secondary logo',
    stacked: 'Stacked logo',
    submark: 'Sub-mark',
    icon: 'Icon',
    monochrome: 'Monochrome',
    other: 'Other logo',
  },
  identity: {
    photo: 'Photography',
    icon: 'Custom icons',
    pattern: 'Background pattern',
    illustration: 'Illustration',
    other: 'Other identity asset',
  },
  collateral: {
    social: 'Social post / story / cover',
    business_card: 'Business card',
    slides: 'Slide deck',
    letterhead: 'Letterhead',
    email_signature: 'Email signature',
    one_pager: 'One-pager',
    other: 'Other collateral',
  },
  video_audio: {
    intro: 'Intro clip',
    outro: 'Outro clip',
    logo_sting: 'Logo sting',
    sizzle: 'Brand reel',
    audio: 'Audio',
    other: 'Other media',
  },
} as const satisfies Record<string, Record<string, string>>

export type BrandTextGroup = 'identity' | 'typography' | 'guidelines' | 'messaging'

/** The text fields of a brand kit, with their labels. */
export const BRAND_TEXT_LABELS: Record<BrandTextGroup, Readonly<Record<string, string>>> = {
  identity: {
    photography: 'Photography style',
    icons: 'Icon style',
    patterns: 'Background patterns',
    illustrations: 'Illustration style',
  },
  typography: {
    hierarchy: 'Font hierarchy & sizes',
    bold: 'Bold usage',
    italic: 'Italic usage',
    condensed: 'Condensed styles',
    usage: 'Other typography rules',
  },
  guidelines: {
    clear_space: 'Logo clear space',
    minimum_size: 'Minimum logo size',
    dos: 'Do',
    donts: 'Do not',
  },
  messaging: {
    mission_statement: 'Mission statement',
    personality: 'Brand personality',
    tone: 'Tone & writing style',
    vocabulary: 'Preferred / avoided vocabulary',
    examples: 'Example phrases',
    short_description: 'Short company description',
    boilerplate: 'Company boilerplate',
    tagline: 'Tagline',
    elevator_pitch: 'Elevator pitch',
  },
}

export const newBrandKit = (): BrandKit => ({
  name: 'New brand',
  company_id: null,
  colors: ['#14243d', '#bd653e', '#faf7ef'],
  heading_font: 'Georgia',
  body_font: 'Arial',
  logo_file_id: null,
  asset_ids: [],
  questionnaire: {},
  notes: '',
})

export const emptyBrandLibrary = (): BrandKitLibrary => ({
  assets: [],
  palette: [],
  typography: {},
  guidelines: {},
  messaging: {},
  identity: {},
})

export const brandLibrary = ({ library }: Pick<BrandKit, 'library'>): BrandKitLibrary => ({
  ...emptyBrandLibrary(),
  ...library,
})

/** Returns all assets of a brand kit. Old kits keep them in `logo_file_id` and `asset_ids`. */
export function brandAssets(
  kit: Pick<BrandKit, 'library' | 'logo_file_id' | 'asset_ids'>,
): BrandAsset[] {
  const assets = [...brandLibrary(kit).assets]
  const addMissingLegacyAsset = (
    file_id: number | null,
    asset: Omit<BrandAsset, 'file_id' | 'notes'>,
  ) => {
    if (!file_id || assets.some((each) => each.file_id === file_id)) return
    assets.push({ file_id, ...asset, notes: '' })
  }
  addMissingLegacyAsset(kit.logo_file_id, {
    title: 'Primary logo',
    category: 'logo',
    role: 'primary',
  })
  for (const id of kit.asset_ids)
    addMissingLegacyAsset(id, { title: 'Brand artwork', category: 'identity', role: 'other' })
  return assets
}

const IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/svg+xml']

/** Returns whether the file of a brand asset can be placed in a design as a picture. */
export const isBrandImageFile = ({ mime }: Pick<ResolvedBrandAsset, 'mime'>): boolean =>
  IMAGE_TYPES.includes(mime ?? '')

export interface BrandColorsByRole {
  primary: string
  text: string
  accent: string
  background: string
}

export interface KitColors extends Pick<BrandKit, 'library'> {
  colors: readonly string[]
}

/**
 * Returns the colors of a brand kit by role, such as "accent". If the kit doesn't define a role,
 * the order of its colors decides.
 */
export function brandPalette(kit: KitColors): BrandColorsByRole {
  const { palette } = brandLibrary(kit)
  const findColor = (role: BrandColorRole) => palette.find((color) => color.role === role)?.hex
  const [first = '#14243d', second, third] = kit.colors
  const primary = findColor('primary') ?? first
  return {
    primary,
    text: findColor('text') ?? primary,
    accent: findColor('accent') ?? second ?? primary,
    background: findColor('background') ?? third ?? '#ffffff',
  }
}
