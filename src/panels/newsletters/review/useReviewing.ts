import { useState } from 'react'
import { useUnsaved } from '../../../kit/data/index.ts'
import { defaultImageOptions, type ImageOptions } from '../../../publishing/index.ts'
import type { Placement } from './review.ts'

/** How new pictures are to look, and where they go. */
export interface PictureSettings {
  options: ImageOptions
  placement: Placement
  /** The style that a picture was made with: closing the panel loses nothing of it. */
  usedStyle: string
}

export type Reviewing = ReturnType<typeof useReviewing>

/** What the panel remembers of its drafts while it shows something else; `draftId` was made last. */
export function useReviewing(draftId: number | string | null) {
  const [chosen, choose] = useState({ after: draftId, id: draftId ?? 0 })
  /** They are meant for the next draft, too. */
  const [pictureSettings, setPictureSettings] = useState<PictureSettings>(() => ({
    options: defaultImageOptions(),
    placement: 'top',
    usedStyle: '',
  }))
  const style = pictureSettings.options.image_style.trim()
  // It changes no draft, so news of those needn't wait.
  useUnsaved(style !== pictureSettings.usedStyle && style, undefined, {
    isEdited: () => false,
    outlivesViews: true,
  })
  return {
    /** The open draft, or 0. */
    openId: chosen.after === draftId ? chosen.id : (draftId ?? 0),
    open: (id: number | string) => choose({ after: draftId, id }),
    pictureSettings,
    setPictureSettings,
  }
}
