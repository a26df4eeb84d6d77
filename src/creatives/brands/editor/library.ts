import {
  brandAssets,
  brandLibrary,
  type BrandAsset,
  type BrandAssetCategory,
  type BrandColor,
  type BrandKit,
  type BrandKitLibrary,
  type BrandTextGroup,
} from '../../document/brand.ts'

export const MAX_ASSETS = 100
export const MAX_COLORS = 12

const TOO_MANY = 'A brand library supports up to 100 assets.'

/** A file from the library, or one that has just been uploaded. */
export interface ChosenFile {
  id: number
  name?: string | undefined
  original_name?: string | undefined
}

const putLibrary = (kit: BrandKit, part: Partial<BrandKitLibrary>): BrandKit => ({
  ...kit,
  library: { ...kit.library, ...part },
})

/** Stores all assets in the library, including those that old kits keep in other fields. */
const putAssets = (kit: BrandKit, assets: BrandAsset[]): BrandKit => putLibrary(kit, { assets })

export function addFiles(
  kit: BrandKit,
  category: BrandAssetCategory,
  files: readonly ChosenFile[],
): BrandKit {
  const assets = brandAssets(kit)
  if (assets.length + files.length > MAX_ASSETS) throw new Error(TOO_MANY)
  for (const { id, name, original_name } of files) {
    if (assets.some(({ file_id }) => file_id === id)) continue
    const title = (name || original_name || 'Brand asset').slice(0, 190)
    const role = category === 'logo' ? 'secondary' : 'other'
    assets.push({ file_id: id, title, category, role, notes: '' })
  }
  return putAssets(kit, assets)
}

export function addDesign(
  kit: BrandKit,
  design: { id: number; revision: number; title: string },
): BrandKit {
  const assets = brandAssets(kit)
  if (assets.length >= MAX_ASSETS) throw new Error(TOO_MANY)
  const { id: design_id, revision, title } = design
  const fixed = { category: 'collateral', role: 'other', notes: '' } as const
  return putAssets(kit, [...assets, { design_id, revision, title, ...fixed }])
}

/** `index` is the position in `brandAssets`. */
export const changeAsset = (kit: BrandKit, index: number, part: Partial<BrandAsset>): BrandKit =>
  putAssets(
    kit,
    brandAssets(kit).map((asset, at) => (at === index ? { ...asset, ...part } : asset)),
  )

export function removeAsset(kit: BrandKit, index: number): BrandKit {
  const assets = brandAssets(kit)
  const file = assets[index]?.file_id
  return {
    ...putAssets(kit, assets.toSpliced(index, 1)),
    logo_file_id: file && kit.logo_file_id === file ? null : kit.logo_file_id,
    asset_ids: kit.asset_ids.filter((id) => id !== file),
  }
}

export const setPrimaryLogo = (kit: BrandKit, file: number): BrandKit => ({
  ...putAssets(kit, brandAssets(kit)),
  logo_file_id: file,
})

const DEFAULT_ROLES = ['primary', 'accent', 'background'] as const

/**
 * Returns the description of each color, in the order of the colors. Two colors with the same hex
 * value have an entry each.
 */
export function paletteOf(kit: Pick<BrandKit, 'colors' | 'library'>): BrandColor[] {
  const found = entriesOf(kit)
  return kit.colors.map(
    (hex, index) =>
      found[index] ?? {
        hex,
        name: `Color ${index + 1}`,
        role: DEFAULT_ROLES[index] ?? 'secondary',
        pantone: '',
        cmyk: null,
        print_notes: '',
      },
  )
}

/**
 * Finds the palette entry of each color: the one at the same index if its hex value matches, or
 * else the next unused one that does.
 */
function entriesOf(kit: Pick<BrandKit, 'colors' | 'library'>): (BrandColor | undefined)[] {
  const { palette } = brandLibrary(kit)
  const isOf = (hex: string, entry: BrandColor | undefined) =>
    entry?.hex.toLowerCase() === hex.toLowerCase()
  const own = kit.colors.map((hex, index) =>
    isOf(hex, palette[index]) ? palette[index] : undefined,
  )
  const free = new Set(palette.filter((entry) => !own.includes(entry)))
  return kit.colors.map((hex, index) => {
    const entry = own[index] ?? [...free].find((other) => isOf(hex, other))
    if (entry) free.delete(entry)
    return entry
  })
}

/** Print references only apply to the exact color, so a new hex value clears them. */
export function changeColor(kit: BrandKit, index: number, part: Partial<BrandColor>): BrandKit {
  const isOther = part.hex !== undefined && part.hex !== kit.colors[index]
  const palette = paletteOf(kit).map((entry, at) =>
    at === index
      ? { ...entry, ...part, ...(isOther && { cmyk: null, pantone: '', print_notes: '' }) }
      : entry,
  )
  return { ...putLibrary(kit, { palette }), colors: palette.map(({ hex }) => hex) }
}

export const addColor = (kit: BrandKit): BrandKit =>
  kit.colors.length < MAX_COLORS ? { ...kit, colors: [...kit.colors, '#ffffff'] } : kit

export function removeColor(kit: BrandKit, index: number): BrandKit {
  if (kit.colors.length < 2) return kit
  const { palette } = brandLibrary(kit)
  const own = entriesOf(kit)[index]
  const rest = { ...kit, colors: kit.colors.toSpliced(index, 1) }
  return own ? putLibrary(rest, { palette: palette.filter((entry) => entry !== own) }) : rest
}

export const changeText = (
  kit: BrandKit,
  group: BrandTextGroup,
  key: string,
  text: string,
): BrandKit => putLibrary(kit, { [group]: { ...brandLibrary(kit)[group], [key]: text } })

export const ASSET_CATEGORIES: Record<BrandAssetCategory, { title: string; upload: string }> = {
  logo: { title: 'Logos & variations', upload: 'Upload logos' },
  identity: { title: 'Identity graphics', upload: 'Upload identity graphics' },
  collateral: {
    title: 'Templates & business collateral',
    upload: 'Upload templates & business collateral',
  },
  video_audio: { title: 'Video & audio assets', upload: 'Upload video & audio assets' },
}
