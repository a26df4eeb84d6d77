import { useEffect } from 'react'
import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../kit/context/index.ts'
import { useStore, useUnsavedWorkTracker, type Unsaved } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { generateImage } from './assets/generateAssets.ts'
import type { Campaign } from './campaigns.ts'
import { createReferencePhotoSelection } from './photos.ts'

export type ImageDraft = ReturnType<typeof createImageDraft>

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
      for (const [campaign, { isGenerating, photos }] of drafts)
        if (!isGenerating()) {
          photos.stop()
          drafts.delete(campaign)
        }
    },
  }
}

export const imageDrafts = createImageDraftRegistry()

const MIN_DESCRIPTION_LENGTH = 5

interface GenerateOptions {
  /**
   * Keeps the request running if the user closes the panel. If it then fails, the panel reopens with
   * the image's description and photos.
   */
  saveInBackground: Unsaved['trackSave']
  /** Called once the service has confirmed that the image exists. */
  onGenerated: () => void
  /**
   * Called after an error. It should reload the campaign's texts and images, because the image may
   * exist anyway.
   */
  onFailed: () => void
}

function createImageDraft(campaignId: number) {
  const photos = createReferencePhotoSelection()
  const store = createStore(() => ({
    description: '',
    shape: 'square',
    isGenerating: false,
    error: null as string | null,
    /** URL of the generated image, or null until it is finished. */
    imageUrl: null as string | null,
  }))
  const { getState, setState } = store
  const getPhotos = () => photos.store.getState().photos

  const canGenerateImage = () =>
    !getState().isGenerating &&
    getState().description.trim().length >= MIN_DESCRIPTION_LENGTH &&
    getPhotos().every(({ state }) => state === 'ready')

  const imageDraft = {
    store,
    photos,
    canGenerate: canGenerateImage,
    isGenerating: () => getState().isGenerating,
    isUnsaved: () => getState().description.trim() !== '' || getPhotos().length > 0,
    setDescription: (description: string) => setState({ description }),
    setShape: (shape: string) => setState({ shape }),
    async generate({ saveInBackground, onGenerated, onFailed }: GenerateOptions): Promise<void> {
      if (!canGenerateImage()) return
      const { description: prompt, shape: size } = getState()
      setState({ isGenerating: true, error: null, imageUrl: null })
      try {
        const imageRequest = { prompt, size, photos: getPhotos().flatMap(({ id }) => id ?? []) }
        const generateAndClearInput = async () => {
          const { address } = await generateImage(campaignId, imageRequest)
          photos.clear()
          setState({ description: '', imageUrl: address })
        }
        // Pass this draft, because by default, the unsaved drafts of other campaigns would count as
        // being saved.
        await saveInBackground(generateAndClearInput, imageDraft)
        onGenerated()
        emitResourceChanged(['files'])
      } catch (failure) {
        setState({ error: getErrorMessage(failure) })
        onFailed()
      } finally {
        setState({ isGenerating: false })
      }
    },
  }
  return imageDraft
}

export function useImageDraftState(imageDraft: ImageDraft) {
  const state = useStore(imageDraft.store)
  const { photos, message } = useStore(imageDraft.photos.store)
  return { ...state, photos, photoMessage: message }
}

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
