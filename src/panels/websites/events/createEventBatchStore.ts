import { createStore } from 'zustand/vanilla'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  changeDraftAndResetDependentFields,
  eventOccurrences,
  createEventPayload,
  getOccurrencesNeedingImages,
  buildImagePrompt,
  isDraftUntouched,
  MAX_DATES,
  buildEventDraft,
  type EventDraft,
  type EventOccurrence,
  type EventPayload,
} from './draft.ts'
import { mayHaveCreatedEvent } from './eventErrors.ts'
import {
  getImageFile,
  getImageKey,
  omitImagesOfDrafts,
  type EventImages,
  type GeneratedImage,
} from './eventImages.ts'
import type { CreatedEvents, EventImageRequest } from './requests.ts'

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

interface EventToCreate {
  draft: EventDraft
  occurrence: EventOccurrence
  /** The image to send with the event. */
  image: File | null
}

/**
 * Contains the drafts of new events with their images, and creates the events on the site one by
 * one. A repeating event is created as a separate event for each of its occurrences. The same
 * occurrence is never sent twice.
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
  /**
   * Ids of the occurrences that the site may have created although the request failed, for example
   * because the response was lost. They aren't sent again, to avoid duplicates.
   */
  const uncertainOccurrenceIds = new Set<string>()
  /**
   * WordPress media IDs of images that are used for several occurrences, so that each image is only
   * uploaded once. The keys come from `getSharedImageKey`.
   */
  const sharedMediaIds = new Map<string, number>()

  /**
   * Runs a task, unless another one is still running. An error ends the task, but all input is
   * kept.
   */
  async function runBatchTask(
    firstStep: string,
    work: () => Promise<string>,
    formatError = (text: string) => text,
  ) {
    if (getState().step !== null) return
    setState({ step: firstStep, isStopping: false, error: null, status: '' })
    try {
      setState({ status: await work() })
    } catch (failure) {
      setState({ error: formatError(getErrorMessage(failure)) })
    }
    setState({ step: null, isCreating: false, isStopping: false })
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
      const key = getImageKey(getState(), draft, occurrence)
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

  /** Collects the events to create. Throws if anything is missing, before the first one is sent. */
  function getEventsToCreate(): EventToCreate[] {
    const events = getState()
      .drafts.filter(({ title, description }) => title.trim() || description.trim())
      .flatMap(getRemainingEventsOfDraft)
    if (events.length === 0)
      throw new Error(
        'Add a new event title and start date/time. Previously completed events will not be created again.',
      )
    if (events.length > MAX_DATES)
      throw new Error(
        'Create up to 52 events at a time. Split larger series into separate requests.',
      )
    return events
  }

  /** Returns an event for each occurrence of the draft that hasn't been created yet. */
  function getRemainingEventsOfDraft(draft: EventDraft): EventToCreate[] {
    if (draft.copy_mode === 'ai' && !(draft.copy_text.trim() && draft.copy_approved))
      throw new Error(
        'Generate and review the event copy, then choose Use this copy. Or select Use my own copy to publish your text without AI rewriting.',
      )
    const remainingOccurrences = eventOccurrences(draft).filter(
      ({ id }) => !getState().createdOccurrenceIds.includes(id),
    )
    return remainingOccurrences.map((occurrence) => {
      if (uncertainOccurrenceIds.has(occurrence.id))
        throw new Error(
          'A previous attempt for this event has an uncertain result. Check WordPress and resolve that result before starting a new request; changing the image format must not create a duplicate.',
        )
      return { draft, occurrence, image: getImageFile(getState(), draft, occurrence) }
    })
  }

  async function createEvents(events: readonly EventToCreate[]): Promise<string> {
    const preparedEvents: EventToCreate[] = []
    for (const event of events) {
      const image =
        event.image && (await dependencies.prepareImage(event.image, event.draft.image_format))
      preparedEvents.push({ ...event, image })
    }
    for (const [index, event] of preparedEvents.entries()) {
      if (getState().isStopping)
        return 'Stopped after the current request. Confirmed events are listed below; remaining dates are not created.'
      await createOneEvent(event, `Saving event ${index + 1} of ${preparedEvents.length}`)
    }
    removeFinishedDrafts(new Set(events.map(({ draft }) => draft.uid)))
    return 'All requested remaining events were created and verified.'
  }

  async function createOneEvent(event: EventToCreate, progressText: string) {
    const { draft, occurrence, image } = event
    const sharedImageKey = getSharedImageKey(event)
    // If another occurrence has already uploaded the image, only send its media ID.
    const sharedMediaId = (sharedImageKey && sharedMediaIds.get(sharedImageKey)) || 0
    const imageToUpload = sharedMediaId ? null : image
    setState({ step: `${progressText}${imageToUpload ? ' and its image' : ''} to WordPress…` })
    const mediaId = draft.image_mode === 'existing' ? draft.media_id : sharedMediaId
    const payload = {
      ...createEventPayload(draft, occurrence, mediaId),
      ...(imageToUpload && { image_index: 0 as const }),
    }
    const result = await dependencies
      .createEvent(payload, imageToUpload)
      .catch((failure: unknown) => {
        if (mayHaveCreatedEvent(failure)) uncertainOccurrenceIds.add(occurrence.id)
        throw failure
      })
    const uploadedMediaId = result.events[0]?.media_id ?? 0
    if (sharedImageKey && uploadedMediaId > 0) sharedMediaIds.set(sharedImageKey, uploadedMediaId)
    setState(({ createdOccurrenceIds, createdEvents }) => ({
      createdOccurrenceIds: [...createdOccurrenceIds, occurrence.id],
      createdEvents: [...createdEvents, { ...result, occurrenceId: occurrence.id }],
    }))
  }

  /**
   * Returns the same key for all occurrences that share an image, or null if the occurrence has its
   * own image or none.
   */
  function getSharedImageKey({ draft, occurrence, image }: EventToCreate): string | null {
    if (!image || draft.image_mode === 'generate_each') return null
    const imageId =
      draft.image_mode === 'upload'
        ? [draft.uid, image.name, image.size, image.lastModified].join(':')
        : getImageKey(getState(), draft, occurrence)
    return `${imageId}:${draft.image_format}`
  }

  /** Removes empty drafts, and those whose events were created, together with their images. */
  const removeFinishedDrafts = (createdDraftIds: ReadonlySet<string>) =>
    setState((state) => {
      const remainingDrafts = state.drafts.filter(
        (draft) => !createdDraftIds.has(draft.uid) && !isDraftUntouched(draft),
      )
      return {
        drafts: remainingDrafts.length > 0 ? remainingDrafts : [buildEventDraft()],
        ...omitImagesOfDrafts(state, createdDraftIds),
      }
    })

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
    async createVerifiedEvents() {
      let isSending = false
      await runBatchTask(
        'Preparing image upload copies…',
        async () => {
          const events = getEventsToCreate()
          isSending = true
          setState({ isCreating: true })
          return createEvents(events)
        },
        (text) =>
          isSending
            ? `${text} Your entries are retained. Confirmed events below will be skipped if you continue this series.`
            : text,
      )
      if (isSending) await dependencies.onCreated()
    },
  }
}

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
