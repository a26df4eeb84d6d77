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
 * The image that is being generated for each campaign, with its description and photos. This
 * continues in the background, even if the panel is closed and opened again.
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
      [...pictures.values()].filter((picture) => picture.isUnsaved() && !picture.isMaking()),
    /** Called when the panel closes. Only keeps images that are still being generated. */
    stopIdle() {
      for (const [campaign, { isMaking, photos }] of pictures)
        if (!isMaking()) {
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
    isMaking: false,
    error: null as string | null,
    /** URL of the finished image. */
    imageUrl: null as string | null,
  }))
  const { getState, setState } = store
  const getPhotos = () => photos.store.getState().photos

  const canGenerate = () =>
    !getState().isMaking &&
    getState().description.trim().length >= MIN_LENGTH &&
    getPhotos().every(({ state }) => state === 'ready')

  const picture = {
    store,
    photos,
    canGenerate,
    isMaking: () => getState().isMaking,
    isUnsaved: () => getState().description.trim() !== '' || getPhotos().length > 0,
    setDescription: (description: string) => setState({ description }),
    setShape: (shape: string) => setState({ shape }),
    /**
     * Calls `onGenerated` once the image has been verified. After an error, `onUnanswered` should reload
     * the list, because the image may exist anyway.
     */
    async make(
      save: Unsaved['save'],
      onGenerated: () => void,
      onUnanswered: () => void,
    ): Promise<void> {
      if (!canGenerate()) return
      const { description: prompt, shape: size } = getState()
      setState({ isMaking: true, error: null, imageUrl: null })
      try {
        const order = { prompt, size, photos: getPhotos().flatMap(({ id }) => id ?? []) }
        await save(async () => {
          const { address } = await generateImage(campaign, order)
          photos.clear()
          setState({ description: '', imageUrl: address })
        }, picture)
        onGenerated()
        emitResourceChanged(['files'])
      } catch (failure) {
        setState({ error: getErrorMessage(failure) })
        onUnanswered()
      } finally {
        setState({ isMaking: false })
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
