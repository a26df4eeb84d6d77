import { fieldsOf, idOf, isFields, listOf, textOf } from '../../lib/read.ts'
import type {
  BrandAsset,
  BrandAssetCategory,
  BrandColor,
  BrandKit,
  BrandKitLibrary,
  BrandTexts,
} from './brand.ts'

/** Reads a stored kit and adds missing fields. Unknown fields are kept. */
export function readBrandKit(value: unknown): BrandKit {
  const { library, ...kit } = fieldsOf(value)
  return {
    ...kit,
    name: textOf(kit['name']),
    company_id: idOf(kit['company_id']),
    colors: textsOf(kit['colors']),
    heading_font: textOf(kit['heading_font']) || 'Georgia',
    body_font: textOf(kit['body_font']) || 'Arial',
    logo_file_id: idOf(kit['logo_file_id']),
    asset_ids: listOf(kit['asset_ids']).flatMap((id) => idOf(id) ?? []),
    questionnaire: readTexts(kit['questionnaire']),
    notes: textOf(kit['notes']),
    ...(isFields(library) && { library: readLibrary(library) }),
  }
}

/** Reads only the existing parts. `brandLibrary` adds the missing ones. */
function readLibrary(library: Record<string, unknown>): Partial<BrandKitLibrary> {
  const read = Object.entries(library).map(([name, part]) => {
    if (name === 'assets') return [name, listOf(part).filter(isFields).map(readBrandAsset)]
    if (name === 'palette') return [name, listOf(part).filter(isFields).map(readColor)]
    return [name, readTexts(part)]
  })
  return Object.fromEntries(read) as Partial<BrandKitLibrary>
}

export const readBrandAsset = (asset: Record<string, unknown>): BrandAsset => ({
  ...asset,
  title: textOf(asset['title']),
  category: textOf(asset['category']) as BrandAssetCategory,
  role: textOf(asset['role']),
  notes: textOf(asset['notes']),
})

function readColor(color: Record<string, unknown>): BrandColor {
  const cmyk = listOf(color['cmyk']).map(Number)
  return {
    ...color,
    hex: textOf(color['hex']),
    name: textOf(color['name']),
    role: textOf(color['role']) as BrandColor['role'],
    pantone: textOf(color['pantone']),
    cmyk: cmyk.length === 4 && cmyk.every(Number.isFinite) ? (cmyk as BrandColor['cmyk']) : null,
    print_notes: textOf(color['print_notes']),
  }
}

const readTexts = (value: unknown): BrandTexts =>
  Object.fromEntries(Object.entries(fieldsOf(value)).map(([name, text]) => [name, textOf(text)]))

const textsOf = (value: unknown): string[] => listOf(value).map(textOf).filter(Boolean)
