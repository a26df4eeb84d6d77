import { fieldsOf, idOf, isFields, textOf, type Fields } from '../../lib/read.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { readBrandAsset } from '../document/readBrandKit.ts'

export type ItemKind = 'brand' | 'template' | 'component' | 'cad' | 'video'

/** Something that the user has saved in the studio, beside the designs. */
export interface CreativeWorkspaceItem<Data = Fields> {
  id: number
  kind: ItemKind
  name: string
  /** Grows with each save. */
  revision: number
  /** Only when it is read by itself. */
  data?: Data
  updated_at?: string | null
  /** Of a brand kit read by itself. */
  library_assets?: ResolvedBrandAsset[]
  brand_thumbnail?: BrandThumbnail
  /** The picture that a 3D prototype is made from. */
  reference_file_id?: number | null
  /** Of a video read by itself. */
  reference_files?: Fields[]
}

/** The logo: a file, or a saved design. */
export interface BrandThumbnail {
  file_id?: number
  design_id?: number
  revision?: number
}

/** An item with all that was saved of it. */
export type SavedItem<Data> = CreativeWorkspaceItem<Data> & { data: Data }

/** Null for what is none: an item without an id can't be opened. */
export function readItem(value: unknown): CreativeWorkspaceItem | null {
  const item = fieldsOf(value)
  const id = idOf(item['id'])
  if (!id) return null
  const { data, library_assets, brand_thumbnail, reference_files, ...facts } = item
  return {
    ...facts,
    id,
    kind: textOf(item['kind']) as ItemKind,
    name: textOf(item['name'] ?? fieldsOf(data)['name'] ?? fieldsOf(data)['title']),
    revision: Number(item['revision']) || 0,
    ...(isFields(data) && { data }),
    ...(isFields(brand_thumbnail) && { brand_thumbnail }),
    ...(Array.isArray(library_assets) && {
      library_assets: library_assets.filter(isFields).map(readBrandAsset),
    }),
    ...(Array.isArray(reference_files) && { reference_files: reference_files.filter(isFields) }),
  }
}
