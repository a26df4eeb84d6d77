import { toFields, parseId, isFields, toText, type Fields } from '../../lib/read.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { readBrandAsset } from '../document/readBrandKit.ts'

export type ItemKind = 'brand' | 'template' | 'component' | 'cad' | 'video'

/** Something that the user has saved in the studio, other than a design. */
export interface CreativeWorkspaceItem<Data = Fields> {
  id: number
  kind: ItemKind
  name: string
  /** Increases with each save. */
  revision: number
  /** Only included if the item is loaded on its own. */
  data?: Data
  updated_at?: string | null
  /** Only included if a brand kit is loaded on its own. */
  library_assets?: ResolvedBrandAsset[]
  brand_thumbnail?: BrandThumbnail
  /** The picture that a 3D prototype is based on. */
  reference_file_id?: number | null
  /** Only included if a video is loaded on its own. */
  reference_files?: Fields[]
}

/** The logo, which is either a file or a saved design. */
export interface BrandThumbnail {
  file_id?: number
  design_id?: number
  revision?: number
}

/** An item with its data. */
export type SavedItem<Data> = CreativeWorkspaceItem<Data> & { data: Data }

/**
 * Reads an item from a response. Returns null if it has no id, because such an item can't be
 * opened.
 */
export function readItem(value: unknown): CreativeWorkspaceItem | null {
  const item = toFields(value)
  const id = parseId(item['id'])
  if (!id) return null
  const { data, library_assets, brand_thumbnail, reference_files, ...facts } = item
  return {
    ...facts,
    id,
    kind: toText(item['kind']) as ItemKind,
    name: toText(item['name'] ?? toFields(data)['name'] ?? toFields(data)['title']),
    revision: Number(item['revision']) || 0,
    ...(isFields(data) && { data }),
    ...(isFields(brand_thumbnail) && { brand_thumbnail }),
    ...(Array.isArray(library_assets) && {
      library_assets: library_assets.filter(isFields).map(readBrandAsset),
    }),
    ...(Array.isArray(reference_files) && { reference_files: reference_files.filter(isFields) }),
  }
}
