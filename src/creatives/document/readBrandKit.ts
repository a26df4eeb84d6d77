import {
  toObjectOrEmpty,
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
} from '../../lib/read.ts'
import type {
  BrandAsset,
  BrandAssetCategory,
  BrandColor,
  BrandKit,
  BrandKitLibrary,
  BrandTexts,
} from './brand.ts'

/** Reads a stored brand kit and adds missing fields. Unknown fields are kept. */
export function readBrandKit(value: unknown): BrandKit {
  const { library, ...kit } = toObjectOrEmpty(value)
  return {
    ...kit,
    name: toTextOrEmpty(kit['name']),
    company_id: parseNumericId(kit['company_id']),
    colors: readTextList(kit['colors']),
    heading_font: toTextOrEmpty(kit['heading_font']) || 'Georgia',
    body_font: toTextOrEmpty(kit['body_font']) || 'Arial',
    logo_file_id: parseNumericId(kit['logo_file_id']),
    asset_ids: toArrayOrEmpty(kit['asset_ids']).flatMap((id) => parseNumericId(id) ?? []),
    questionnaire: readBrandTexts(kit['questionnaire']),
    notes: toTextOrEmpty(kit['notes']),
    ...(isObjectWithFields(library) && { library: readBrandKitLibrary(library) }),
  }
}

/**
 * Reads those parts of a brand kit's library that are stored. `brandLibrary` adds the missing ones.
 */
function readBrandKitLibrary(library: Record<string, unknown>): Partial<BrandKitLibrary> {
  const read = Object.entries(library).map(([name, part]) => {
    if (name === 'assets')
      return [name, toArrayOrEmpty(part).filter(isObjectWithFields).map(readBrandAsset)]
    if (name === 'palette')
      return [name, toArrayOrEmpty(part).filter(isObjectWithFields).map(readBrandColor)]
    return [name, readBrandTexts(part)]
  })
  return Object.fromEntries(read) as Partial<BrandKitLibrary>
}

export const readBrandAsset = (asset: Record<string, unknown>): BrandAsset => ({
  ...asset,
  title: toTextOrEmpty(asset['title']),
  category: toTextOrEmpty(asset['category']) as BrandAssetCategory,
  role: toTextOrEmpty(asset['role']),
  notes: toTextOrEmpty(asset['notes']),
})

function readBrandColor(color: Record<string, unknown>): BrandColor {
  const cmyk = toArrayOrEmpty(color['cmyk']).map(Number)
  return {
    ...color,
    hex: toTextOrEmpty(color['hex']),
    name: toTextOrEmpty(color['name']),
    role: toTextOrEmpty(color['role']) as BrandColor['role'],
    pantone: toTextOrEmpty(color['pantone']),
    cmyk: cmyk.length === 4 && cmyk.every(Number.isFinite) ? (cmyk as BrandColor['cmyk']) : null,
    print_notes: toTextOrEmpty(color['print_notes']),
  }
}

const readBrandTexts = (value: unknown): BrandTexts =>
  Object.fromEntries(
    Object.entries(toObjectOrEmpty(value)).map(([name, text]) => [name, toTextOrEmpty(text)]),
  )

const readTextList = (value: unknown): string[] =>
  toArrayOrEmpty(value).map(toTextOrEmpty).filter(Boolean)
