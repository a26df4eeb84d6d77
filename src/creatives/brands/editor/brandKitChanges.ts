import {
  brandAssets,
  brandLibrary,
  type BrandAsset,
  type BrandAssetCategory,
  type BrandColor,
  type BrandKit,
  type BrandKitLibrary,
  type BrandTextGroup,
  type KitColors,
} from '../../document/brand.ts'

// A brand kit stores its colors and assets in several fields:
// - `colors` contains the hex values of all colors. Their details, such as the name, are in
//   `library.palette`, where some can be missing. `getBrandKitPalette` returns both together.
// - `library.assets` contains the assets, and `logo_file_id` is the file ID of the primary logo. Old
//   kits only have `logo_file_id` and `asset_ids`. `brandAssets` returns the assets of any kit.
// Any part of `library` can be missing. `brandLibrary` adds the missing ones.

export const MAX_ASSETS = 100
export const MAX_COLORS = 12

const TOO_MANY = 'A brand library supports up to 100 assets.'

/** A file that the user has chosen for a brand kit: from the file library, or just uploaded. */
export interface ChosenFile {
  id: number
  name?: string | undefined
  original_name?: string | undefined
}

const mergeIntoBrandKitLibrary = (kit: BrandKit, part: Partial<BrandKitLibrary>): BrandKit => ({
  ...kit,
  library: { ...kit.library, ...part },
})

/**
 * Replaces the complete list of a brand kit's assets. Build the new list from `brandAssets(kit)`,
 * which includes the assets of old kits.
 */
const replaceKitAssets = (kit: BrandKit, assets: BrandAsset[]): BrandKit =>
  mergeIntoBrandKitLibrary(kit, { assets })

export function appendFilesToBrandKit(
  kit: BrandKit,
  category: BrandAssetCategory,
  files: readonly ChosenFile[],
): BrandKit {
  const newAssets = [...brandAssets(kit)]
  if (newAssets.length + files.length > MAX_ASSETS) throw new Error(TOO_MANY)
  const role = category === 'logo' ? 'secondary' : 'other'
  for (const { id, name, original_name } of files) {
    const isAlreadyInKit = newAssets.some(({ file_id }) => file_id === id)
    if (isAlreadyInKit) continue
    const title = (name || original_name || 'Brand asset').slice(0, 190)
    newAssets.push({ file_id: id, title, category, role, notes: '' })
  }
  return replaceKitAssets(kit, newAssets)
}

export function appendDesignToBrandKit(
  kit: BrandKit,
  design: { id: number; revision: number; title: string },
): BrandKit {
  const assets = brandAssets(kit)
  if (assets.length >= MAX_ASSETS) throw new Error(TOO_MANY)
  const { id: design_id, revision, title } = design
  const defaults = { category: 'collateral', role: 'other', notes: '' } as const
  return replaceKitAssets(kit, [...assets, { design_id, revision, title, ...defaults }])
}

/** Changes an asset of the kit. `index` is its index in `brandAssets(kit)`. */
export const changeBrandKitAsset = (
  kit: BrandKit,
  index: number,
  changes: Partial<BrandAsset>,
): BrandKit =>
  replaceKitAssets(
    kit,
    brandAssets(kit).map((asset, at) => (at === index ? { ...asset, ...changes } : asset)),
  )

export function removeBrandKitAsset(kit: BrandKit, index: number): BrandKit {
  const assets = brandAssets(kit)
  const file = assets[index]?.file_id
  return {
    ...replaceKitAssets(kit, assets.toSpliced(index, 1)),
    logo_file_id: file && kit.logo_file_id === file ? null : kit.logo_file_id,
    asset_ids: kit.asset_ids.filter((id) => id !== file),
  }
}

export function setPrimaryLogo(kit: BrandKit, fileId: number): BrandKit {
  // In old kits, the current logo is only stored in `logo_file_id`. Add it to the assets, so that
  // it isn't lost.
  const kitWithAllAssets = replaceKitAssets(kit, brandAssets(kit))
  return { ...kitWithAllAssets, logo_file_id: fileId }
}

const DEFAULT_ROLES = ['primary', 'accent', 'background'] as const

/**
 * Returns the colors of a brand kit with their details, such as name and role. Missing details are
 * replaced by defaults.
 */
export function getBrandKitPalette(kit: KitColors): BrandColor[] {
  const entries = findPaletteEntriesForColors(kit)
  return kit.colors.map(
    (hex, index) =>
      entries[index] ?? {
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
 * Finds the palette entry of each color in a brand kit: the one at the same index if its hex value
 * matches, or else the first unused entry with the same hex value.
 */
function findPaletteEntriesForColors(kit: KitColors): (BrandColor | undefined)[] {
  const { palette } = brandLibrary(kit)
  const hasHexColor = (hex: string, entry: BrandColor | undefined) =>
    entry?.hex.toLowerCase() === hex.toLowerCase()
  const entriesAtSameIndex = kit.colors.map((hex, index) =>
    hasHexColor(hex, palette[index]) ? palette[index] : undefined,
  )
  const unusedEntries = new Set(palette.filter((entry) => !entriesAtSameIndex.includes(entry)))
  return kit.colors.map((hex, index) => {
    const entry =
      entriesAtSameIndex[index] ?? [...unusedEntries].find((other) => hasHexColor(hex, other))
    if (entry) unusedEntries.delete(entry)
    return entry
  })
}

/**
 * Changes a color of a brand kit. A new hex value clears the color's CMYK and Pantone values,
 * because they only apply to the old one.
 */
export function changeBrandKitColor(
  kit: BrandKit,
  index: number,
  part: Partial<BrandColor>,
): BrandKit {
  const isNewHex = part.hex !== undefined && part.hex !== kit.colors[index]
  const palette = getBrandKitPalette(kit).map((entry, at) =>
    at === index
      ? { ...entry, ...part, ...(isNewHex && { cmyk: null, pantone: '', print_notes: '' }) }
      : entry,
  )
  return { ...mergeIntoBrandKitLibrary(kit, { palette }), colors: palette.map(({ hex }) => hex) }
}

export const appendWhiteColor = (kit: BrandKit): BrandKit =>
  kit.colors.length < MAX_COLORS ? { ...kit, colors: [...kit.colors, '#ffffff'] } : kit

export function removeBrandKitColor(kit: BrandKit, index: number): BrandKit {
  if (kit.colors.length < 2) return kit
  const { palette } = brandLibrary(kit)
  const colorEntry = findPaletteEntriesForColors(kit)[index]
  const remainingKit = { ...kit, colors: kit.colors.toSpliced(index, 1) }
  return colorEntry
    ? mergeIntoBrandKitLibrary(remainingKit, {
        palette: palette.filter((entry) => entry !== colorEntry),
      })
    : remainingKit
}

export const changeBrandText = (
  kit: BrandKit,
  group: BrandTextGroup,
  key: string,
  text: string,
): BrandKit =>
  mergeIntoBrandKitLibrary(kit, { [group]: { ...brandLibrary(kit)[group], [key]: text } })

interface AssetCategoryTexts {
  title: string
  uploadLabel: string
}

export const ASSET_CATEGORIES: Record<BrandAssetCategory, AssetCategoryTexts> = {
  logo: { title: 'Logos & variations', uploadLabel: 'Upload logos' },
  identity: { title: 'Identity graphics', uploadLabel: 'Upload identity graphics' },
  collateral: {
    title: 'Templates & business collateral',
    uploadLabel: 'Upload templates & business collateral',
  },
  video_audio: { title: 'Video & audio assets', uploadLabel: 'Upload video & audio assets' },
}
