import { createStore } from 'zustand/vanilla'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createEventImageGenerator } from './createEventImageGenerator.ts'
import { createEventSender } from './createEventSender.ts'
import {
  changeDraftAndResetDependentFields,
  isDraftUntouched,
  buildEventDraft,
  type EventDraft,
  type EventPayload,
} from './draft.ts'
import { omitImagesOfDrafts, setOrOmitKey, type EventImages } from './eventImages.ts'
import type { EventImageRequest } from './generateEventImage.ts'
import type { CreatedEvents } from './requests.ts'

export interface BatchState extends EventImages {
  drafts: readonly EventDraft[]
  /** Ids of the occurrences that the site has confirmed as created. */
  createdOccurrenceIds: readonly string[]
  createdEvents: readonly (CreatedEvents & { occurrenceId: string })[]
  /** Text about the running step, for the user. Null if nothing is running. */
  runningStep: string | null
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
    runningStep: null,
    isCreating: false,
    isStopping: false,
    status: '',
    error: null,
  }))
  const { getState, setState } = store
  const imageGenerator = createEventImageGenerator(store, dependencies)
  const eventSender = createEventSender(store, dependencies)

  /**
   * Runs a task, unless another one is still running, and displays the status that it returns. An
   * error ends the task, but all input is kept.
   */
  async function runBatchTask(firstStep: string, work: () => Promise<string>) {
    if (getState().runningStep !== null) return
    setState({ runningStep: firstStep, isStopping: false, error: null, status: '' })
    try {
      setState({ status: await work() })
    } catch (failure) {
      const message = getErrorMessage(failure)
      setState({ error: getState().isCreating ? `${message} ${ENTRIES_RETAINED}` : message })
    }
    const { isCreating } = getState()
    setState({ runningStep: null, isCreating: false, isStopping: false })
    // Some events may exist even if there was an error.
    if (isCreating) await dependencies.onCreated()
  }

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
    acceptImage: imageGenerator.acceptImage,
    stop: () => setState({ isStopping: true }),
    /** Generates the missing images of a draft, or replaces only one image. */
    generateEventImages: (uid: string, replacedImageKey?: string) => {
      const draft = getState().drafts.find((each) => each.uid === uid)
      return runBatchTask('Preparing your event…', async () =>
        draft ? imageGenerator.generateImages(draft, replacedImageKey) : '',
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

/** Returns whether event drafts or images would be lost if the user left. */
export const hasUnsavedEventDrafts = ({
  drafts,
  uploadedImages,
  referenceImages,
  generatedImages,
  runningStep,
}: BatchState): boolean =>
  runningStep !== null ||
  !drafts.every(isDraftUntouched) ||
  [uploadedImages, referenceImages, generatedImages].some(
    (images) => Object.keys(images).length > 0,
  )
