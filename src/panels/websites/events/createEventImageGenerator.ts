/*
 * Fills `generatedImages` with an image for each date of a draft, or with a single one that all
 * dates share. Each image is stored under a key derived from its prompt and reference, and can't
 * be sent until `acceptImage` has marked it. Progress goes to `runningStep`, while errors are
 * thrown to the caller.
 */
import type { StoreApi } from 'zustand/vanilla'
import type { BatchDependencies, BatchState } from './createEventBatchStore.ts'
import {
  buildImagePrompt,
  getOccurrencesNeedingImages,
  type EventDraft,
  type EventOccurrence,
} from './draft.ts'
import { getGeneratedImageKey, setOrOmitKey, type GeneratedImage } from './eventImages.ts'

/** Generates images for the event drafts of a batch, one by one. */
export function createEventImageGenerator(
  { getState, setState }: StoreApi<BatchState>,
  { makeImage }: BatchDependencies,
) {
  /**
   * Generates the images that an event draft still needs. If `replacedImageKey` is set, only
   * generates this image again. Returns the status to display.
   */
  async function generateImages(draft: EventDraft, replacedImageKey?: string): Promise<string> {
    const reference = getState().referenceImages[draft.uid]?.file ?? null
    const occurrences = getOccurrencesNeedingImages(draft)
    checkReference(draft, reference)
    for (const [index, occurrence] of occurrences.entries()) {
      // A running request isn't cancelled: its image is still stored, and the loop ends before the
      // next one.
      if (getState().isStopping) return 'Image preparation stopped after the current request.'
      const key = getGeneratedImageKey(getState(), draft, occurrence)
      // Existing images are skipped, so another run after a stop or failure only makes the rest.
      const isMissing = !getState().generatedImages[key]
      if (key === replacedImageKey) {
        // If the request then fails, the image counts as missing, and a normal run generates it.
        setGeneratedImage(key, null)
        setState({ runningStep: 'Generating replacement image…' })
        await generateAndStoreImage(key, draft, occurrence, reference)
      } else if (isMissing && !replacedImageKey) {
        // Counts all dates, not just missing images: if the first two of four exist, this starts
        // at 3 of 4.
        setState({ runningStep: `Generating image ${index + 1} of ${occurrences.length}…` })
        await generateAndStoreImage(key, draft, occurrence, reference)
      }
    }
    return 'Images are ready to review. Creating events is a separate step.'
  }

  async function generateAndStoreImage(
    key: string,
    draft: EventDraft,
    occurrence: EventOccurrence,
    reference: File | null,
  ) {
    const prompt = buildImagePrompt(draft, occurrence)
    const file = await makeImage(key, { prompt, mode: draft.reference_mode, reference }, () =>
      setState({ runningStep: 'Loading your image preview…' }),
    )
    setGeneratedImage(key, { file, isAccepted: false })
  }

  // Reads the record inside the update, so that entries changed during a request are kept.
  const setGeneratedImage = (key: string, image: GeneratedImage | null) =>
    setState(({ generatedImages }) => ({
      generatedImages: setOrOmitKey(generatedImages, key, image),
    }))

  return {
    generateImages,
    acceptImage(key: string) {
      const image = getState().generatedImages[key]
      if (image) setGeneratedImage(key, { ...image, isAccepted: true })
    },
  }
}

/** Throws an error for the user if the reference image or its instructions are missing. */
function checkReference(
  { reference_mode: mode, image_prompt: prompt }: EventDraft,
  reference: File | null,
) {
  if (mode !== 'none' && !reference) throw new Error('Upload a reference image before generating.')
  // The other modes allow an empty prompt, for which `buildImagePrompt` uses a default text.
  if (mode === 'edit' && !prompt.trim())
    throw new Error('Describe what to change and what to preserve in the supplied image.')
}
