import { id, list, number, object, text, type Read } from '../../../lib/read.ts'
import { creativesApi } from '../../api.ts'

export type AssetScope = 'studio' | 'files'

const readAsset = object({
  id,
  name: text,
  title: text,
  mime: text,
  /** Where the file comes from: `output` for generated files. Empty if it's unknown. */
  origin: text,
})

export type VideoAsset = Read<typeof readAsset>

const readAssets = object({ files: list(readAsset), pages: number })

/** Loads a page of the files that belong to videos, or of all the user's files. */
export async function loadVideoAssets(page: number, scope: AssetScope, signal?: AbortSignal) {
  const { files, pages } = await creativesApi(`videos/assets?page=${page}&scope=${scope}`, null, {
    read: readAssets,
    fallbackMessage: 'Assets could not be loaded.',
    ...(signal && { signal }),
  })
  return { items: files, hasMore: page < Math.max(1, pages) }
}

export const getAssetName = ({ title, name }: Pick<VideoAsset, 'title' | 'name'>): string =>
  title || name

const KINDS = { image: 'Image', video: 'Video', audio: 'Audio' } as const

export type AssetKind = keyof typeof KINDS

/** Returns whether a file is a picture, a video or a recording. Null for all other files. */
export const getAssetKind = ({ mime }: Pick<VideoAsset, 'mime'>): AssetKind | null =>
  (Object.keys(KINDS) as AssetKind[]).find((kind) => mime.startsWith(`${kind}/`)) ?? null

export function getAssetKindAndOriginText(asset: VideoAsset): string {
  const kind = getAssetKind(asset)
  const origin = asset.origin && (asset.origin === 'output' ? ' · Generated' : ' · Saved')
  return `${kind ? KINDS[kind] : ''}${origin}`
}
