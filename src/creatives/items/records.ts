import {
  toObjectOrEmpty,
  parseNumericId,
  isObjectWithFields,
  toTextOrEmpty,
  type Fields,
} from '../../lib/read.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { readBrandAsset } from '../document/readBrandKit.ts'

export type ItemKind = 'brand' | 'template' | 'component' | 'cad' | 'video'

/**
 * Something that the user has saved in the Creatives panel, other than a design: for example a
 * brand kit, a template or a video.
 */
export interface CreativeWorkspaceItem<Data = Fields> {
  id: number
  kind: ItemKind
  name: string
  /** Version number of the item, which increases with each save. */
  revision: number
  /** The content of the item. Only included if the item is loaded on its own, not in a list. */
  data?: Data
  updated_at?: string | null
  /** The assets of a brand kit. Only included if the kit is loaded on its own, not in a list. */
  library_assets?: ResolvedBrandAsset[]
  brand_thumbnail?: BrandThumbnail
  /** File ID of the picture that a 3D prototype is based on. */
  reference_file_id?: number | null
  /**
   * The files that a video uses. Only included if the video is loaded on its own, not in a list.
   */
  reference_files?: Fields[]
}

/** The logo that lists show for a brand kit. It is either a file or a saved design. */
export interface BrandThumbnail {
  file_id?: number
  design_id?: number
  revision?: number
}

/** A saved item that was loaded with its data. */
export type SavedItem<Data> = CreativeWorkspaceItem<Data> & { data: Data }

/**
 * Reads a saved item, such as a brand kit, from a response. Returns null if it has no ID, because
 * such an item can't be opened.
 */
export function readWorkspaceItem(value: unknown): CreativeWorkspaceItem | null {
  const item = toObjectOrEmpty(value)
  const id = parseNumericId(item['id'])
  if (!id) return null
  const { data, library_assets, brand_thumbnail, reference_files, ...facts } = item
  return {
    ...facts,
    id,
    kind: toTextOrEmpty(item['kind']) as ItemKind,
    name: toTextOrEmpty(
      item['name'] ?? toObjectOrEmpty(data)['name'] ?? toObjectOrEmpty(data)['title'],
    ),
    revision: Number(item['revision']) || 0,
    ...(isObjectWithFields(data) && { data }),
    ...(isObjectWithFields(brand_thumbnail) && { brand_thumbnail }),
    ...(Array.isArray(library_assets) && {
      library_assets: library_assets.filter(isObjectWithFields).map(readBrandAsset),
    }),
    ...(Array.isArray(reference_files) && {
      reference_files: reference_files.filter(isObjectWithFields),
    }),
  }
}
