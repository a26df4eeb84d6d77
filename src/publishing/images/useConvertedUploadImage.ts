import { useLoad } from '../../kit/data/index.ts'
import type { ImageFormat } from './options.ts'
import { prepareUploadImage } from './prepareUploadImage.ts'

/**
 * Converts an image to the selected format and returns the copy that will be sent to the website.
 */
export function useConvertedUploadImage(image: File | null, format: ImageFormat) {
  const copy = useLoad(
    ['upload copy', image?.name, image?.size, image?.lastModified, format],
    async () => (image ? prepareUploadImage(image, format) : null),
    { enabled: image !== null },
  )
  return {
    file: (image && copy.data) ?? null,
    error: image && copy.error,
    isPreparing: image !== null && copy.refreshing,
    retry: () => void copy.reload(),
  }
}
