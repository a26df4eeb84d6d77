import { useState } from 'react'
import { useUnsavedWork } from '../../../kit/data/index.ts'
import { defaultImageOptions, type ImageOptions } from '../../../publishing/index.ts'
import type { Placement } from './review.ts'

/** The style and position of new images. */
export interface PictureSettings {
  options: ImageOptions
  placement: Placement
  /** The style that an image was already generated with. It doesn't count as unsaved input. */
  usedStyle: string
}

export type ReviewState = ReturnType<typeof useReviewState>

/**
 * The state of the draft review, which is kept while another view is displayed. `draftId` is the
 * draft that was created last.
 */
export function useReviewState(draftId: number | string | null) {
  const [selection, setSelection] = useState({ after: draftId, id: draftId ?? 0 })
  /** Settings for new images. They are kept for the next draft as well. */
  const [pictureSettings, setPictureSettings] = useState<PictureSettings>(() => ({
    options: defaultImageOptions(),
    placement: 'top',
    usedStyle: '',
  }))
  const style = pictureSettings.options.image_style.trim()
  // The style isn't part of a draft, so an unsaved style must not prevent the drafts from being
  // refreshed.
  useUnsavedWork(style !== pictureSettings.usedStyle && style, undefined, {
    isEdited: () => false,
    isKeptBetweenViews: true,
  })
  return {
    /** Id of the opened draft, or 0. */
    openId: selection.after === draftId ? selection.id : (draftId ?? 0),
    openDraft: (id: number | string) => setSelection({ after: draftId, id }),
    pictureSettings,
    setPictureSettings,
  }
}
