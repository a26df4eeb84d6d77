import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { defaultImageOptions, type ImageOptions } from '../../../publishing/index.ts'
import type { Placement } from './review.ts'

/** Settings for new images of a newsletter: their style and position. */
export interface ImageSettings {
  options: ImageOptions
  placement: Placement
  /**
   * The last style with which an image was generated. The text in the style field doesn't count as
   * unsaved input if it's the same.
   */
  usedStyle: string
}

export type ReviewState = ReturnType<typeof useNewsletterReviewState>

/**
 * The state of the view in which the user reviews newsletter drafts. It's kept while another view
 * is displayed. `newestDraftId` is the draft that was created last. It is opened automatically.
 */
export function useNewsletterReviewState(newestDraftId: number | string | null) {
  /** The draft that the user has opened last. */
  const [lastOpened, setLastOpened] = useState({
    id: newestDraftId ?? 0,
    newestDraftIdWhenOpened: newestDraftId,
  })
  const wasDraftCreatedSince = newestDraftId !== lastOpened.newestDraftIdWhenOpened
  const openId = wasDraftCreatedSince ? (newestDraftId ?? 0) : lastOpened.id

  /** Settings for new images. They are kept when the user opens another draft. */
  const [imageSettings, setImageSettings] = useState<ImageSettings>(() => ({
    options: defaultImageOptions(),
    placement: 'top',
    usedStyle: '',
  }))
  const style = imageSettings.options.image_style.trim()
  // The style isn't part of a draft, so an unsaved style must not prevent the drafts from being
  // refreshed.
  useUnsavedWorkTracker(style !== imageSettings.usedStyle && style, {
    delaysRefresh: () => false,
    isKeptBetweenViews: true,
  })
  return {
    /** Id of the opened newsletter draft, or 0 if none is open. */
    openId,
    openDraft: (id: number | string) =>
      setLastOpened({ id, newestDraftIdWhenOpened: newestDraftId }),
    imageSettings,
    setImageSettings,
  }
}
