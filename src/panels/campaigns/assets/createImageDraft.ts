import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createPhotoSelection } from './photoSelection.ts'
import type { SectionContext } from '../sectionContext.ts'
import { generateImage } from './generateAssets.ts'

export type ImageDraft = ReturnType<typeof createImageDraft>

const MIN_DESCRIPTION_LENGTH = 5

interface GenerateOptions extends Pick<SectionContext, 'trackSave'> {
  /** Called once the service has confirmed that the image exists. */
  onGenerated: () => void
  /**
   * Called after an error. It should reload the campaign's texts and images, because the image may
   * exist anyway.
   */
  onFailed: () => void
}

/**
 * Holds the description and reference photos of an image that the user wants to generate for a
 * campaign. The generation continues if the user closes the panel.
 */
export function createImageDraft(campaignId: number) {
  const photoSelection = createPhotoSelection()
  const store = createStore(() => ({
    description: '',
    shape: 'square',
    isGenerating: false,
    error: null as string | null,
    /** URL of the generated image, or null until it is finished. */
    imageUrl: null as string | null,
  }))
  const { getState, setState } = store
  const getPhotos = () => photoSelection.store.getState().photos

  const canGenerate = () =>
    !getState().isGenerating &&
    getState().description.trim().length >= MIN_DESCRIPTION_LENGTH &&
    getPhotos().every(({ state }) => state === 'ready')

  async function generateImageAndClearInput() {
    const { description, shape } = getState()
    const { address } = await generateImage(campaignId, {
      prompt: description,
      size: shape,
      referenceFileIds: getPhotos().flatMap(({ id }) => id ?? []),
    })
    photoSelection.clear()
    setState({ description: '', imageUrl: address })
  }

  const imageDraft = {
    store,
    photoSelection,
    canGenerate,
    isGenerating: () => getState().isGenerating,
    isUnsaved: () => getState().description.trim() !== '' || getPhotos().length > 0,
    setDescription: (description: string) => setState({ description }),
    setShape: (shape: string) => setState({ shape }),
    async generate({ trackSave, onGenerated, onFailed }: GenerateOptions): Promise<void> {
      if (!canGenerate()) return
      setState({ isGenerating: true, error: null, imageUrl: null })
      try {
        // Pass the draft, so that users who leave aren't asked whether to discard it.
        await trackSave(generateImageAndClearInput, imageDraft)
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
  const { photos, message } = useStore(imageDraft.photoSelection.store)
  return { ...state, photos, photoMessage: message }
}
