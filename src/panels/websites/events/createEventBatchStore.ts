import { createStore } from 'zustand/vanilla'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createEventSender } from './createEventSender.ts'
import {
  changeDraftAndResetDependentFields,
  getOccurrencesNeedingImages,
  buildImagePrompt,
  isDraftUntouched,
  buildEventDraft,
  type EventDraft,
  type EventPayload,
} from './draft.ts'
import {
  getGeneratedImageKey,
  omitImagesOfDrafts,
  type EventImages,
  type GeneratedImage,
} from './eventImages.ts'
import type { EventImageRequest } from './generateEventImage.ts'
import type { CreatedEvents } from './requests.ts'

export interface BatchState extends EventImages {
  drafts: readonly EventDraft[]
  /** Ids of the occurrences that the site has confirmed as created. */
  createdOccurrenceIds: readonly string[]
  createdEvents: readonly (CreatedEvents & { occurrenceId: string })[]
  /** Describes the running step. Null if nothing is running. */
  step: string | null
  /** Whether the running step creates events on the site. */
  isCreating: boolean
  isStopping: boolean
  status: string
  error: string | null
}

/** Functions that create the events and their images. Tests replace them. */
export interface BatchDependencies {
  makeImage: (key: string, imageRequest: EventImageRequest, onSaved: () => void) => Promise<File>
  createEvent: (event: EventPayload, image: File | null) => Promise<CreatedEvents>
  prepareImage: (image: File, format: EventDraft['image_format']) => Promise<File>
  /** Called when the site may have new events. */
  onCreated: () => unknown
}

export type Batch = ReturnType<typeof createEventBatchStore>

/**
 * Holds the drafts of new events, generates their images, and creates the events on the site. Only
 * one of these tasks can run at a time.
 */
export function createEventBatchStore(dependencies: BatchDependencies) {
  const store = createStore<BatchState>(() => ({
    drafts: [buildEventDraft()],
    uploadedImages: {},
    referenceImages: {},
    generatedImages: {},
    createdOccurrenceIds: [],
    createdEvents: [],
    step: null,
    isCreating: false,
    isStopping: false,
    status: '',
    error: null,
  }))
  const { getState, setState } = store
  const eventSender = createEventSender(store, dependencies)

  /**
   * Runs a task, unless another one is still running, and displays the status that it returns. An
   * error ends the task, but all input is kept.
   */
  async function runBatchTask(firstStep: string, work: () => Promise<string>) {
    if (getState().step !== null) return
    setState({ step: firstStep, isStopping: false, error: null, status: '' })
    try {
      setState({ status: await work() })
    } catch (failure) {
      const message = getErrorMessage(failure)
      setState({ error: getState().isCreating ? `${message} ${ENTRIES_RETAINED}` : message })
    }
    const { isCreating } = getState()
    setState({ step: null, isCreating: false, isStopping: false })
    // Some events may exist even if there was an error.
    if (isCreating) await dependencies.onCreated()
  }

  /**
   * Generates the images that an event draft still needs. If `onlyImageKey` is set, replaces only
   * this image.
   */
  async function generateImagesForEventDraft(
    draft: EventDraft,
    onlyImageKey?: string,
  ): Promise<string> {
    const reference = getState().referenceImages[draft.uid]?.file ?? null
    const { reference_mode: mode } = draft
    const occurrences = getOccurrencesNeedingImages(draft)
    if (mode !== 'none' && !reference)
      throw new Error('Upload a reference image before generating.')
    if (mode === 'edit' && !draft.image_prompt.trim())
      throw new Error('Describe what to change and what to preserve in the supplied image.')
    for (const [index, occurrence] of occurrences.entries()) {
      if (getState().isStopping) return 'Image preparation stopped after the current request.'
      const key = getGeneratedImageKey(getState(), draft, occurrence)
      const shouldGenerate = onlyImageKey ? key === onlyImageKey : !getState().generatedImages[key]
      if (!shouldGenerate) continue
      if (onlyImageKey) setGeneratedImage(key, null)
      setState({
        step: onlyImageKey
          ? 'Generating replacement image…'
          : `Generating image ${index + 1} of ${occurrences.length}…`,
      })
      const imageRequest = { prompt: buildImagePrompt(draft, occurrence), mode, reference }
      const file = await dependencies.makeImage(key, imageRequest, () =>
        setState({ step: 'Loading your image preview…' }),
      )
      setGeneratedImage(key, { file, isAccepted: false })
    }
    return 'Images are ready to review. Creating events is a separate step.'
  }

  const setGeneratedImage = (key: string, image: GeneratedImage | null) =>
    setState(({ generatedImages }) => ({
      generatedImages: setOrOmitKey(generatedImages, key, image),
    }))

  return {
    getState,
    subscribe: store.subscribe,
    edit: (uid: string, changes: Partial<EventDraft>) =>
      setState(({ drafts }) => ({
        error: null,
        drafts: drafts.map((draft) =>
          draft.uid === uid ? changeDraftAndResetDependentFields(draft, changes) : draft,
        ),
      })),
    /** Adds a draft. If it has any content, the empty drafts are removed. */
    add: (draft = buildEventDraft()) =>
      setState(({ drafts }) => ({
        error: null,
        drafts: isDraftUntouched(draft)
          ? [...drafts, draft]
          : [...drafts.filter((other) => !isDraftUntouched(other)), draft],
      })),
    remove: (uid: string) =>
      setState((state) => ({
        drafts: state.drafts.filter((draft) => draft.uid !== uid),
        ...omitImagesOfDrafts(state, new Set([uid])),
      })),
    setUploadedImage: (uid: string, file: File | null) =>
      setState(({ uploadedImages }) => ({
        uploadedImages: setOrOmitKey(uploadedImages, uid, file),
      })),
    setReferenceImage: (uid: string, file: File | null) =>
      setState(({ referenceImages }) => ({
        referenceImages: setOrOmitKey(
          referenceImages,
          uid,
          file && { file, version: createUuid() },
        ),
      })),
    acceptImage(key: string) {
      const image = getState().generatedImages[key]
      if (image) setGeneratedImage(key, { ...image, isAccepted: true })
    },
    stop: () => setState({ isStopping: true }),
    generateEventImages: (uid: string, onlyImageKey?: string) => {
      const draft = getState().drafts.find((each) => each.uid === uid)
      return runBatchTask('Preparing your event…', async () =>
        draft ? generateImagesForEventDraft(draft, onlyImageKey) : '',
      )
    },
    /** Creates the events of all drafts. The service verifies each of them on the site. */
    createVerifiedEvents: () =>
      runBatchTask('Preparing image upload copies…', async () => {
        const events = eventSender.getEventsToSend()
        setState({ isCreating: true })
        return eventSender.sendEvents(events)
      }),
  }
}

const ENTRIES_RETAINED =
  'Your entries are retained. Confirmed events below will be skipped if you continue this series.'

/** Sets an entry of a record, or removes it if the value is null. */
function setOrOmitKey<Value>(
  record: Readonly<Record<string, Value>>,
  key: string,
  value: Value | null,
): Record<string, Value> {
  if (value !== null) return { ...record, [key]: value }
  return Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))
}

/** Returns whether event drafts or images would be lost if the user left. */
export const hasUnsavedEventDrafts = ({
  drafts,
  uploadedImages,
  referenceImages,
  generatedImages,
  step,
}: BatchState): boolean =>
  step !== null ||
  !drafts.every(isDraftUntouched) ||
  [uploadedImages, referenceImages, generatedImages].some(
    (images) => Object.keys(images).length > 0,
  )
