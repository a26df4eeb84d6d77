import { uploadToMyFiles } from '../../files/index.ts'
import { id, list, number, withDefault, object, text, type Read } from '../../lib/read.ts'
import { creativesApi } from '../api.ts'
import type { StarterArtwork } from '../document/starterArtwork.ts'
import { fetchStarterArtwork } from './materializeSampleArtwork.ts'

const readFile = object({ id, name: text, title: text, mime: text, size: number })

/** A stored picture that can be used in designs. */
export type ArtworkFile = Read<typeof readFile>

export type ArtworkSource = 'creative' | 'stock' | 'files' | 'project' | 'brand' | 'page'

export interface ArtworkQuery {
  source: ArtworkSource
  search: string
  /**
   * ID of the brand kit or project whose pictures are listed. Null for sources that have neither.
   */
  ownerId: number | null
}

const readFiles = object({ files: list(readFile), pages: withDefault(number, 1) })

export async function loadArtworkPage(query: ArtworkQuery, page: number, signal: AbortSignal) {
  const { source, search, ownerId } = query
  const searchParams = new URLSearchParams({ scope: source, page: String(page), search })
  if (ownerId && source !== 'creative') searchParams.set(`${source}_id`, String(ownerId))
  const { files, pages } = await creativesApi(`artwork-library?${searchParams}`, null, {
    signal,
    read: readFiles,
  })
  return { items: files, hasMore: page < pages }
}

/** Adds a file from My Files to the artwork library, so that designs can show it as a picture. */
export async function addToArtworkLibrary(fileId: number): Promise<ArtworkFile> {
  const { file } = await creativesApi(
    'artwork-library',
    { file_id: fileId },
    { read: object({ file: readFile }) },
  )
  return file
}

/**
 * Copies a stock picture that is included with the app to My Files. Returns the ID of the new file.
 */
export async function loadStockArtwork({ name, src }: StarterArtwork): Promise<number> {
  const picture = await fetchStarterArtwork(src, {
    failed: 'QV Stock artwork could not load. Please try again.',
    unusable: 'QV Stock artwork is unavailable. Please try another image.',
  })
  return uploadArtworkToFiles(
    new File([picture], `QV Stock - ${name}.webp`, { type: 'image/webp' }),
  )
}

export async function uploadArtworkToFiles(picture: File): Promise<number> {
  const [stored] = await uploadToMyFiles([picture])
  if (!stored) throw new Error('The picture could not be saved to your Files. Please try again.')
  return stored.id
}
