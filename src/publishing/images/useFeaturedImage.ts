import { useLoad } from '../../kit/data/index.ts'
import type { ImageFormat } from './options.ts'
import { prepareUploadImage } from './prepareUploadImage.ts'
import type { ImageDrafts } from './useImageDrafts.ts'

/**
 * Returns the user's own or generated image, and prepares it for the website by converting it to the
 * selected format. A generated image is only prepared once the user has accepted it.
 */
export function useFeaturedImage(
  { draft, changeDraft, generationMode }: ImageDrafts,
  format: ImageFormat,
) {
  const isGenerated = generationMode !== null
  const original = isGenerated ? draft.generatedImage : draft.suppliedImage
  const isAccepted = !isGenerated || draft.isGeneratedImageAccepted
  const image = isAccepted ? original : null
  const preparation = useLoad(
    ['upload copy', image?.name, image?.size, image?.lastModified, format],
    async () => (image ? prepareUploadImage(image, format) : null),
    { enabled: image !== null },
  )
  const preparedFile = (image && preparation.data) ?? null
  const error = image && preparation.error
  return {
    /** The file for the website, or null until it is ready. */
    file: preparedFile,
    /** The image to show: the file for the website, or the original until that is ready. */
    preview: preparedFile ?? original,
    isPreparing: image !== null && preparation.refreshing,
    error,
    /** Accepts the generated image. If its preparation has failed, repeats that. */
    accept() {
      changeDraft({ isGeneratedImageAccepted: true })
      if (error) void preparation.reload()
    },
  }
}
