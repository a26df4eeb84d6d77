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
  const { openId, openDraft } = useOpenDraft(newestDraftId)
  /** Settings for new images. They are kept when the user opens another draft. */
  const [imageSettings, setImageSettings] = useState<ImageSettings>(() => ({
    options: defaultImageOptions(),
    placement: 'top',
    usedStyle: '',
  }))
  const style = imageSettings.options.image_style.trim()
  const unsavedStyle = style === imageSettings.usedStyle ? null : style
  // The style isn't part of a draft, so an unsaved style must not prevent the drafts from being
  // refreshed.
  useUnsavedWorkTracker(unsavedStyle, {
    delaysRefresh: () => false,
    isKeptBetweenViews: true,
  })
  return {
    /** Id of the opened newsletter draft, or 0 if none is open. */
    openId,
    openDraft,
    imageSettings,
    setImageSettings,
  }
}

/** Holds which draft is open. As soon as a new draft was created, it replaces the open one. */
function useOpenDraft(newestDraftId: number | string | null) {
  const newestId = newestDraftId ?? 0
  const [lastOpened, setLastOpened] = useState({ id: newestId, newestIdWhenOpened: newestId })
  const wasDraftCreatedSince = newestId !== lastOpened.newestIdWhenOpened
  return {
    openId: wasDraftCreatedSince ? newestId : lastOpened.id,
    openDraft: (id: number | string) => setLastOpened({ id, newestIdWhenOpened: newestId }),
  }
}
