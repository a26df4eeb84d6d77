import { useState } from 'react'
import type { GenerationMode } from './generateSiteImage.ts'
import { NO_REFERENCES, type ReferenceImages } from './options.ts'

/** How the user gets an image: not at all, from their own files, or by generating one. */
export type ImageMode = 'none' | 'upload' | GenerationMode

/** The images for one mode. */
export interface ImageDraft {
  /** The user's own image, which is used as it is, edited, or an example for the generated one. */
  suppliedImage: File | null
  generatedImage: File | null
  /** Whether the user has clicked "Use this image" for the generated image. */
  isGeneratedImageAccepted: boolean
  references: ReferenceImages
}

export type ImageDrafts = ReturnType<typeof useImageDrafts>

const EMPTY_DRAFT: ImageDraft = {
  suppliedImage: null,
  generatedImage: null,
  isGeneratedImageAccepted: false,
  references: NO_REFERENCES,
}

/**
 * Keeps the selected mode and its images. The images of the other modes are kept as well, while the
 * user tries another one.
 */
export function useImageDrafts(initialImage: File | undefined) {
  const [mode, setMode] = useState<ImageMode>(initialImage ? 'upload' : 'none')
  const [draftsByMode, setDraftsByMode] = useState<Partial<Record<ImageMode, ImageDraft>>>(
    initialImage ? { upload: { ...EMPTY_DRAFT, suppliedImage: initialImage } } : {},
  )
  const changeDraft = (changes: Partial<ImageDraft>) =>
    setDraftsByMode((current) => ({
      ...current,
      [mode]: { ...(current[mode] ?? EMPTY_DRAFT), ...changes },
    }))
  return {
    mode,
    /** Null if no image is generated in this mode. */
    generationMode: mode === 'none' || mode === 'upload' ? null : mode,
    setMode,
    draft: draftsByMode[mode] ?? EMPTY_DRAFT,
    changeDraft,
  }
}
