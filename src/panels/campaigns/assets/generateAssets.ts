import { RequestError } from '../../../lib/http.ts'
import { list, number, object, text, toArrayOrEmpty } from '../../../lib/read.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { path } from '../../../lib/urls.ts'
import { mustBeTrue, sendCreateRequest } from '../writeRequests.ts'

interface TextRequest {
  type: string
  count: number
  emphasis: string
}

/**
 * Reads the response after advertising texts were generated. The entries of `assets` are only
 * counted, because they may contain just the IDs of the new texts. The caller reloads the
 * campaign's texts instead.
 */
const readGeneratedTexts = object({ success: mustBeTrue, saved: number, assets: toArrayOrEmpty })

export const generateCampaignText = (campaignId: number, { type, count, emphasis }: TextRequest) =>
  sendCreateRequest(path`/${campaignId}/generate-text`, {
    json: { asset_type: type, count, prompt: emphasis.trim() },
    readConfirmation(answer) {
      const generated = readGeneratedTexts(answer)
      const isComplete = generated && Number.isSafeInteger(generated.saved) && generated.saved > 0
      return isComplete && generated.assets.length === generated.saved ? generated : undefined
    },
    unconfirmedMessage: 'The Campaign API did not verify the generated text assets.',
    fallbackMessage: 'Text generation failed',
  })

interface ImageRequest {
  prompt: string
  /** The shape of the image: one of the values in `IMAGE_SHAPES`. */
  size: string
  /** File ids of the selected reference photos, in order. */
  referenceFileIds: readonly number[]
}

const readGeneratedImage = object({
  success: mustBeTrue,
  operation_id: text,
  asset_id: number,
  file_id: number,
  sha256: text,
  download_url: text,
  original_url: text,
  tool_result: object({ status: text, verification_level: text, operation_id: text }),
  reference_file_ids: list(number),
})

export const generateImage = (
  campaignId: number,
  { prompt, size, referenceFileIds }: ImageRequest,
) =>
  sendCreateRequest(path`/${campaignId}/generate-image`, {
    json: {
      prompt: prompt.trim(),
      size,
      save_as_asset: true,
      reference_file_ids: referenceFileIds,
    },
    readConfirmation: createImageResponseReader(referenceFileIds),
    unconfirmedMessage: 'The image response did not include a matching verified Campaign receipt.',
    fallbackMessage: 'Image generation failed',
  })

/**
 * Creates a reader for the response with a generated image. The reader verifies that the image
 * exists and was generated from exactly these photos. It returns undefined if the image isn't
 * verified, so that the request fails with its `unconfirmedMessage`, and throws if the photos differ.
 */
export const createImageResponseReader =
  (referenceFileIds: readonly number[]) => (answer: unknown) => {
    const image = readGeneratedImage(answer)
    if (!image) return undefined
    const { tool_result: result } = image
    const address = image.download_url.trim() || image.original_url.trim()
    const isVerified =
      result.status === 'succeeded' &&
      result.verification_level === 'postcondition_verified' &&
      result.operation_id !== '' &&
      result.operation_id === image.operation_id &&
      image.asset_id > 0 &&
      image.file_id > 0 &&
      image.sha256.length === 64
    if (!isVerified || !address) return undefined
    if (referenceFileIds.length > 0 && !sameJsonContent(image.reference_file_ids, referenceFileIds))
      throw new RequestError(
        'The image was returned, but use of the selected photos was not confirmed. Check Campaign Assets before creating another image.',
        'json',
      )
    return {
      address,
      assetId: image.asset_id,
      fileId: image.file_id,
      operationId: image.operation_id,
    }
  }
