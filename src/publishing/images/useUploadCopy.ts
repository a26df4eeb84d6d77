import { useLoad } from '../../kit/data/index.ts'
import type { ImageFormat } from './options.ts'
import { prepareUploadImage } from './prepareUploadImage.ts'

/** What would be sent of an image: its copy in the format of now, as soon as there is one. */
export function useUploadCopy(image: File | null, format: ImageFormat) {
  const copy = useLoad(
    ['upload copy', image?.name, image?.size, image?.lastModified, format],
    async () => (image ? prepareUploadImage(image, format) : null),
    { when: image !== null },
  )
  return {
    file: (image && copy.data) ?? null,
    error: image && copy.error,
    isPreparing: image !== null && copy.refreshing,
    retry: () => void copy.reload(),
  }
}
