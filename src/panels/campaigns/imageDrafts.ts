import { useEffect } from 'react'
import { useUnsavedWorkTracker, type Unsaved } from '../../kit/data/index.ts'
import { createImageDraft, type ImageDraft } from './assets/createImageDraft.ts'
import type { Campaign } from './campaigns.ts'

/**
 * Holds the unfinished image of each campaign, with its description and reference photos. If the
 * user closes the panel while an image is being generated, the generation continues.
 */
function createImageDraftRegistry() {
  const drafts = new Map<number, ImageDraft>()
  return {
    getImageDraft({ id }: Pick<Campaign, 'id'>): ImageDraft {
      const imageDraft = drafts.get(id) ?? createImageDraft(id)
      drafts.set(id, imageDraft)
      return imageDraft
    },
    /** Returns the image drafts that would be lost if the panel closed now. */
    getUnsavedDrafts: () =>
      [...drafts.values()].filter(
        (imageDraft) => imageDraft.isUnsaved() && !imageDraft.isGenerating(),
      ),
    /**
     * Discards all image drafts, except for images that are being generated. Called when the panel
     * closes.
     */
    discardIdleDrafts() {
      for (const [campaignId, { isGenerating, photoSelection }] of drafts) {
        if (isGenerating()) continue
        photoSelection.stop()
        drafts.delete(campaignId)
      }
    },
  }
}

export const imageDrafts = createImageDraftRegistry()

/**
 * Asks for confirmation if image drafts would be lost because the Campaigns panel closes. Only the
 * draft of the `displayedCampaign` delays refreshes of the panel.
 */
export function useUnsavedImageDrafts(displayedCampaign: Campaign | undefined): Unsaved {
  // The effect only has a cleanup function, which discards the drafts when the panel closes.
  useEffect(() => imageDrafts.discardIdleDrafts, [])
  return useUnsavedWorkTracker(imageDrafts.getUnsavedDrafts, {
    // The drafts are only lost when the panel closes, so don't ask when the user switches views.
    isKeptBetweenViews: true,
    // Generating an image takes minutes, and continues after the panel has closed.
    canLeaveWhileSaving: true,
    delaysRefresh: () =>
      displayedCampaign !== undefined && imageDrafts.getImageDraft(displayedCampaign).isUnsaved(),
  })
}
