import { toFields, parseId, isFields, toList, toText } from '../../lib/read.ts'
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
  const { library, ...kit } = toFields(value)
  return {
    ...kit,
    name: toText(kit['name']),
    company_id: parseId(kit['company_id']),
    colors: readTextList(kit['colors']),
    heading_font: toText(kit['heading_font']) || 'Georgia',
    body_font: toText(kit['body_font']) || 'Arial',
    logo_file_id: parseId(kit['logo_file_id']),
    asset_ids: toList(kit['asset_ids']).flatMap((id) => parseId(id) ?? []),
    questionnaire: readTexts(kit['questionnaire']),
    notes: toText(kit['notes']),
    ...(isFields(library) && { library: readLibrary(library) }),
  }
}

/**
 * Reads those parts of a brand kit's library that are stored. `brandLibrary` adds the missing ones.
 */
function readLibrary(library: Record<string, unknown>): Partial<BrandKitLibrary> {
  const read = Object.entries(library).map(([name, part]) => {
    if (name === 'assets') return [name, toList(part).filter(isFields).map(readBrandAsset)]
    if (name === 'palette') return [name, toList(part).filter(isFields).map(readColor)]
    return [name, readTexts(part)]
  })
  return Object.fromEntries(read) as Partial<BrandKitLibrary>
}

export const readBrandAsset = (asset: Record<string, unknown>): BrandAsset => ({
  ...asset,
  title: toText(asset['title']),
  category: toText(asset['category']) as BrandAssetCategory,
  role: toText(asset['role']),
  notes: toText(asset['notes']),
})

function readColor(color: Record<string, unknown>): BrandColor {
  const cmyk = toList(color['cmyk']).map(Number)
  return {
    ...color,
    hex: toText(color['hex']),
    name: toText(color['name']),
    role: toText(color['role']) as BrandColor['role'],
    pantone: toText(color['pantone']),
    cmyk: cmyk.length === 4 && cmyk.every(Number.isFinite) ? (cmyk as BrandColor['cmyk']) : null,
    print_notes: toText(color['print_notes']),
  }
}

const readTexts = (value: unknown): BrandTexts =>
  Object.fromEntries(Object.entries(toFields(value)).map(([name, text]) => [name, toText(text)]))

const readTextList = (value: unknown): string[] => toList(value).map(toText).filter(Boolean)
