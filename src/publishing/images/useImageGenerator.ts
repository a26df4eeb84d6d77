import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import {
  generateSiteImage,
  getMissingImageInputMessage,
  type ImageRequest,
} from './generateSiteImage.ts'

/** Generates images for a website, and passes each of them to `onGenerated`. */
export function useImageGenerator(onGenerated: (image: File) => void) {
  const { run, busy, error, clearError } = useActionRunner()
  const [progress, setProgress] = useState('')
  const generate = (imageRequest: ImageRequest) =>
    run('generate', async () => {
      const missingInput = getMissingImageInputMessage(imageRequest)
      if (missingInput) throw new Error(missingInput)
      const isEdit = imageRequest.generationMode === 'edit'
      setProgress(isEdit ? 'Editing your image…' : 'Generating your image…')
      const image = await generateSiteImage(imageRequest, () =>
        setProgress('Loading your image preview…'),
      )
      onGenerated(image)
    })
  return {
    generate,
    busy,
    /** Describes the current step. Empty if no image is being generated. */
    progress: busy ? progress : '',
    error,
    clearError,
  }
}
