import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../kit/context/index.ts'
import type { Unsaved } from '../../kit/data/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { Campaign } from './campaigns.ts'
import { createPhotos } from './photos.ts'
import { generateImage } from './writes.ts'

export type Picture = ReturnType<typeof createPicture>

/**
 * Holds the draft of an image for each campaign, with its description and reference photos. An
 * image is still generated if the panel is closed in the meantime.
 */
function createPictures() {
  const pictures = new Map<number, Picture>()
  return {
    getPicture({ id }: Pick<Campaign, 'id'>): Picture {
      const picture = pictures.get(id) ?? createPicture(id)
      pictures.set(id, picture)
      return picture
    },
    /** Drafts that would be lost if the panel closes now. */
    unsaved: () =>
      [...pictures.values()].filter((picture) => picture.isUnsaved() && !picture.isGenerating()),
    /** Called when the panel closes. Discards all drafts except images that are being generated. */
    discardIdle() {
      for (const [campaign, { isGenerating, photos }] of pictures)
        if (!isGenerating()) {
          photos.stop()
          pictures.delete(campaign)
        }
    },
  }
}

export const pictures = createPictures()

const MIN_LENGTH = 5

function createPicture(campaign: number) {
  const photos = createPhotos()
  const store = createStore(() => ({
    description: '',
    shape: 'square',
    isGenerating: false,
    error: null as string | null,
    /** URL of the finished image. */
    imageUrl: null as string | null,
  }))
  const { getState, setState } = store
  const getPhotos = () => photos.store.getState().photos

  const canGenerate = () =>
    !getState().isGenerating &&
    getState().description.trim().length >= MIN_LENGTH &&
    getPhotos().every(({ state }) => state === 'ready')

  const picture = {
    store,
    photos,
    canGenerate,
    isGenerating: () => getState().isGenerating,
    isUnsaved: () => getState().description.trim() !== '' || getPhotos().length > 0,
    setDescription: (description: string) => setState({ description }),
    setShape: (shape: string) => setState({ shape }),
    /**
     * Calls `onGenerated` once the image has been verified. `onFailed` should reload the list,
     * because the image may exist even after an error.
     */
    async generate(
      save: Unsaved['save'],
      onGenerated: () => void,
      onFailed: () => void,
    ): Promise<void> {
      if (!canGenerate()) return
      const { description: prompt, shape: size } = getState()
      setState({ isGenerating: true, error: null, imageUrl: null })
      try {
        const imageRequest = { prompt, size, photos: getPhotos().flatMap(({ id }) => id ?? []) }
        await save(async () => {
          const { address } = await generateImage(campaign, imageRequest)
          photos.clear()
          setState({ description: '', imageUrl: address })
        }, picture)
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
  return picture
}

export function usePicture(picture: Picture) {
  const state = useStore(picture.store)
  const { photos, message } = useStore(picture.photos.store)
  return { ...state, photos, photoMessage: message }
}
