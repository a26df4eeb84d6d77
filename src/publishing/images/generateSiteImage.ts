import { createHttpClient, isSuccessResponse } from '../../lib/http.ts'
import { getResponseErrorText } from '../../lib/errorResponses.ts'
import { toObjectOrEmpty, parseNumericId } from '../../lib/read.ts'
import {
  createRetryIdStore,
  getRequestIdHeader,
  canFailedRequestStillComplete,
} from '../../lib/retryIds.ts'
import { shortenText } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { NO_REFERENCES, type ImageOptions } from './options.ts'
import { getSiteImageApiPath, type SiteProvider } from './sites.ts'

/** What the service needs to generate an image. */
export interface ImageRequest {
  siteId: number | string
  provider: SiteProvider
  /** What the image is for: "page", "post" or "event". This is also part of the prompt. */
  purpose: string
  /** Title and text of the content that the image should match. */
  context: string
  options: ImageOptions
  generationMode: GenerationMode
  /** The user's own image, which is either edited or used as inspiration. */
  ownImage: File | null
}

/**
 * - `generate`: follows the instructions. Inspiration images are optional.
 * - `inspiration`: needs at least one inspiration image or an image of the user.
 * - `edit`: changes the user's own image.
 */
export type GenerationMode = 'generate' | 'inspiration' | 'edit'

const CONTEXT_LIMIT = 6000
const TIMEOUT_MS = 600_000

const UNVERIFIED = 'The image could not be verified. Check My Files before trying again.'

const request = createHttpClient({
  errorMessageSources: ['error', 'response', 'message'],
  fallbackMessage: UNVERIFIED,
})

/**
 * Each generated image costs money. Retries therefore use the same id until the image has arrived
 * or the service reports a final failure.
 */
const retryIds = createRetryIdStore({
  storageKey: 'qv_made_images',
  neverExpires: true,
  shouldKeepId: canFailedRequestStillComplete,
})

/** Returns an error message if input for generating an image is missing, otherwise null. */
export function getMissingImageInputMessage({
  context,
  options,
  ownImage,
  generationMode,
}: ImageRequest): string | null {
  const style = options.image_style.trim()
  if (generationMode === 'edit' && !style) return 'Describe what to change and preserve.'
  if (!context.trim() && !style) return 'Add the article topic first, or describe your image.'
  const hasExample = generationMode === 'inspiration' && options.image_reference_ids.length > 0
  if (generationMode === 'generate' || ownImage || hasExample) return null
  return 'Choose or upload a reference image first.'
}

/**
 * Generates and downloads an image. Calls `onSaved` once the service has stored it, before the
 * download.
 */
export function generateSiteImage(imageRequest: ImageRequest, onSaved: () => void): Promise<File> {
  const { siteId, provider, ownImage } = imageRequest
  const fields = buildImageRequestFields(imageRequest)
  const address = getSiteImageApiPath(siteId, provider)
  const referenceInfo = ownImage && [ownImage.name, ownImage.size, ownImage.lastModified]
  return retryIds.sendCreation([address, fields, referenceInfo], async (id) => {
    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.set(name, value)
    if (ownImage) form.set('reference_image', ownImage)
    const response = await request(address, {
      method: 'POST',
      form,
      headers: getRequestIdHeader(id),
      isSuccess: isSuccessResponse,
      timeoutMs: TIMEOUT_MS,
    })
    const fileId = getGeneratedImageFileId(response)
    onSaved()
    return downloadGeneratedImage(fileId, 'website', {
      downloadFailed: 'Image saved, but preview could not load. Retry to retrieve the same image.',
      unsupportedType: 'The saved file was not a supported image.',
    })
  })
}

function buildImageRequestFields(imageRequest: ImageRequest) {
  const { provider, purpose, context, options, generationMode } = imageRequest
  const platform = provider === 'wordpress' ? 'WordPress' : 'Quorvin Sites'
  return {
    purpose,
    prompt: `For a ${platform} ${purpose}.\nContent context: ${shortenText(context, CONTEXT_LIMIT)}`,
    reference_mode: getReferenceMode(imageRequest),
    image_options: JSON.stringify({ ...options, ...(generationMode === 'edit' && NO_REFERENCES) }),
  }
}

/**
 * Returns how the service uses the images that are sent with the request. Unlike the
 * `generationMode`, this depends on whether there are any.
 */
function getReferenceMode({ generationMode, ownImage, options }: ImageRequest) {
  if (generationMode === 'edit') return 'edit'
  const hasImages = ownImage !== null || options.image_reference_ids.length > 0
  return hasImages ? 'inspiration' : 'none'
}

/**
 * Returns the id of the generated image's file. Throws if it is missing, because it is then unknown
 * whether the image was saved.
 */
function getGeneratedImageFileId(response: Record<string, unknown>): number {
  if (response['success'] !== true || response['status'] !== 'succeeded')
    throw new Error(getResponseErrorText(response, ['error', 'response']) ?? UNVERIFIED)
  const fileId = parseNumericId(
    toObjectOrEmpty(toObjectOrEmpty(response['result'])['provider'])['file_id'],
  )
  if (!fileId) throw new Error('No saved image reference was returned. Check My Files.')
  return fileId
}

const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/png': 'png',
}

/** Downloads a generated image as a file named like "website-81.webp". */
export async function downloadGeneratedImage(
  fileId: number,
  fileNamePrefix: string,
  errorMessages: { downloadFailed: string; unsupportedType: string },
): Promise<File> {
  const image = await request(path`/api/files/${fileId}/download`, {
    read: 'blob',
    timeoutMs: TIMEOUT_MS,
  }).catch(() => {
    throw new Error(errorMessages.downloadFailed)
  })
  const extension = EXTENSIONS[image.type]
  if (!extension) throw new Error(errorMessages.unsupportedType)
  return new File([image], `${fileNamePrefix}-${fileId}.${extension}`, {
    type: image.type,
    // Caches and retry ids identify an image by its name, size and date. Keep the date the same
    // when the image is downloaded again.
    lastModified: fileId,
  })
}
