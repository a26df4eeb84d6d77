import { uploadToMyFiles } from '../../files/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { mapPages, getPages } from '../document/pages.ts'
import type { CreativeDocument, DesignElement, ImageElement } from '../document/records.ts'
import {
  sampleArtworkName,
  STARTER_ARTWORK,
  type StarterArtwork,
} from '../document/starterArtwork.ts'

export const MAX_ARTWORK_BYTES = 8 * 1024 * 1024

/**
 * Whether the document contains sample pictures that haven't been copied to the user's files yet.
 */
export const hasSampleArtwork = (document: CreativeDocument): boolean =>
  getPages(document).some(({ elements }) => elements.some(isImageWithoutFile))

/**
 * Copies the sample pictures of a document to My Files. Returns the document with the copies
 * instead of the samples.
 */
export async function materializeSampleArtwork(
  document: CreativeDocument,
): Promise<CreativeDocument> {
  const samples = getPages(document)
    .flatMap(({ elements }) => elements)
    .filter(isImageWithoutFile)
    .map(findSampleArtwork)
  const files = new Map(
    await Promise.all(
      [...new Set(samples)].map(
        async (sample) => [sample, await copySampleArtworkToFiles(sample)] as const,
      ),
    ),
  )
  const addFileIdIfMissing = (element: DesignElement) =>
    isImageWithoutFile(element)
      ? { ...element, file_id: files.get(findSampleArtwork(element))! }
      : element
  return mapPages(document, (page) => ({
    ...page,
    elements: page.elements.map(addFileIdIfMissing),
  }))
}

const isImageWithoutFile = (element: DesignElement): element is ImageElement =>
  element.type === 'image' && !element.file_id

function findSampleArtwork({ image }: ImageElement): StarterArtwork {
  const sample = STARTER_ARTWORK.find(
    ({ key, src }) => image?.name === sampleArtworkName(key) && image.data_uri === src,
  )
  if (!sample)
    throw new Error('This artwork needs to be chosen from your Files before the layout can open.')
  return sample
}

async function copySampleArtworkToFiles({ key, src }: StarterArtwork): Promise<number> {
  const picture = await fetchStarterArtwork(src, {
    failed: 'Sample artwork could not load. Please try this layout again.',
    unusable: 'Sample artwork is unavailable. Please try again.',
  })
  const file = new File([picture], `Quorvin-sample-${key}.webp`, { type: 'image/webp' })
  const [stored] = await uploadToMyFiles([file])
  if (!stored)
    throw new Error('The sample artwork could not be saved to your Files. Please try again.')
  return stored.id
}

/** Loads one of the stock pictures that are included with the app. */
export async function fetchStarterArtwork(
  src: string,
  { failed, unusable }: { failed: string; unusable: string },
): Promise<Blob> {
  const picture = await createHttpClient(getDefaultErrorMessageOptions(failed))(src, {
    read: 'blob',
  })
  if (picture.type !== 'image/webp' || picture.size === 0 || picture.size > MAX_ARTWORK_BYTES)
    throw new Error(unusable)
  return picture
}
