import { createStore } from 'zustand/vanilla'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  changeDraftAndResetDependentFields,
  eventOccurrences,
  createEventPayload,
  getGeneratedImageKey,
  getOccurrencesNeedingImages,
  buildImagePrompt,
  shouldGenerateImages,
  isDraftUntouched,
  MAX_DATES,
  buildEventDraft,
  type EventDraft,
  type EventOccurrence,
  type EventPayload,
} from './draft.ts'
import { mayHaveCreatedEvent, type CreatedEvents, type EventImageRequest } from './requests.ts'

export interface GeneratedImage {
  file: File
  /** Whether the user has reviewed the image and wants to use it. */
  isAccepted: boolean
}

export interface BatchState {
  drafts: readonly EventDraft[]
  /** Finished images that the user has chosen, by the event's `uid`. */
  supplied: Readonly<Record<string, File>>
  /**
   * Images that the user has chosen as a reference for generating an event's image, by the event's
   * `uid`.
   */
  references: Readonly<Record<string, { file: File; version: string }>>
  /** Generated images, by the key that `getGeneratedImageKey` returns for them. */
  images: Readonly<Record<string, GeneratedImage>>
  /** The `slot` of each event date that the site has confirmed as created. */
  confirmed: readonly string[]
  created: readonly (CreatedEvents & { slot: string })[]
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
  file: File | null
}

const omitKey = <Value>(all: Readonly<Record<string, Value>>, key: string) =>
  Object.fromEntries(Object.entries(all).filter(([name]) => name !== key))

const setOrOmitKey = <Value>(
  all: Readonly<Record<string, Value>>,
  key: string,
  value: Value | null,
): Record<string, Value> => (value === null ? omitKey(all, key) : { ...all, [key]: value })

/**
 * Contains the drafts of new events with their images, and creates the events on the site one by
 * one. The same date is never sent twice.
 */
export function createEventBatchStore(dependencies: BatchDependencies) {
  const store = createStore<BatchState>(() => ({
    drafts: [buildEventDraft()],
    supplied: {},
    references: {},
    images: {},
    confirmed: [],
    created: [],
    step: null,
    isCreating: false,
    isStopping: false,
    status: '',
    error: null,
  }))
  const { getState, setState } = store
  /**
   * The `slot` of each event date that the site may have created although the request failed, for
   * example because the response was lost. These dates aren't sent again, to avoid duplicates.
   */
  const uncertainSlots = new Set<string>()
  /**
   * WordPress media IDs of images that are used for several event dates, so that each image is only
   * uploaded once. The keys come from `getSharedImageKey`.
   */
  const sharedMediaIds = new Map<string, number>()

  const getReferenceFileVersion = ({ uid }: EventDraft) => getState().references[uid]?.version
  const shouldContinueBatch = () => !getState().isStopping

  /**
   * Runs a task, unless another one is still running. An error ends the task, but all input is
   * kept.
   */
  async function runBatchTask(
    firstStep: string,
    work: () => Promise<string>,
    formatError: (text: string) => string,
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
    const reference = getState().references[draft.uid]?.file ?? null
    const { reference_mode: mode } = draft
    const occurrences = getOccurrencesNeedingImages(draft)
    if (mode !== 'none' && !reference)
      throw new Error('Upload a reference image before generating.')
    if (mode === 'edit' && !draft.image_prompt.trim())
      throw new Error('Describe what to change and what to preserve in the supplied image.')
    for (const [index, occurrence] of occurrences.entries()) {
      if (!shouldContinueBatch()) return 'Image preparation stopped after the current request.'
      const key = getGeneratedImageKey(draft, occurrence, getReferenceFileVersion(draft))
      const shouldGenerate = onlyImageKey ? key === onlyImageKey : !getState().images[key]
      if (!shouldGenerate) continue
      if (onlyImageKey) setState(({ images }) => ({ images: omitKey(images, key) }))
      setState({
        step: onlyImageKey
          ? 'Generating replacement image…'
          : `Generating image ${index + 1} of ${occurrences.length}…`,
      })
      const imageRequest = { prompt: buildImagePrompt(draft, occurrence), mode, reference }
      const file = await dependencies.makeImage(key, imageRequest, () =>
        setState({ step: 'Loading your image preview…' }),
      )
      setState(({ images }) => ({ images: { ...images, [key]: { file, isAccepted: false } } }))
    }
    return 'Images are ready to review. Creating events is a separate step.'
  }

  /** Collects the events to create. Throws if anything is missing, before the first one is sent. */
  function getEventsToCreate(): EventToCreate[] {
    const { drafts, confirmed } = getState()
    const items = drafts
      .filter(({ title, description }) => title.trim() || description.trim())
      .flatMap((draft) => {
        if (draft.copy_mode === 'ai' && !(draft.copy_text.trim() && draft.copy_approved))
          throw new Error(
            'Generate and review the event copy, then choose Use this copy. Or select Use my own copy to publish your text without AI rewriting.',
          )
        return eventOccurrences(draft)
          .filter(({ slot }) => !confirmed.includes(slot))
          .map((occurrence) => {
            if (uncertainSlots.has(occurrence.slot))
              throw new Error(
                'A previous attempt for this event has an uncertain result. Check WordPress and resolve that result before starting a new request; changing the image format must not create a duplicate.',
              )
            return { draft, occurrence, file: getEventImageFile(draft, occurrence) }
          })
      })
    if (items.length === 0)
      throw new Error(
        'Add a new event title and start date/time. Previously completed events will not be created again.',
      )
    if (items.length > MAX_DATES)
      throw new Error(
        'Create up to 52 events at a time. Split larger series into separate requests.',
      )
    return items
  }

  function getEventImageFile(draft: EventDraft, occurrence: EventOccurrence): File | null {
    const { supplied, images } = getState()
    if (draft.image_mode === 'existing' && !draft.media_id)
      throw new Error(
        'This older image has no reusable WordPress media ID. Upload an image or generate a new one.',
      )
    if (draft.image_mode === 'upload') {
      const file = supplied[draft.uid]
      if (!file) throw new Error('Choose an image to upload, or select No image.')
      return file
    }
    if (!shouldGenerateImages(draft)) return null
    const image = images[getGeneratedImageKey(draft, occurrence, getReferenceFileVersion(draft))]
    if (!image)
      throw new Error('Generate and review all requested images before creating the events.')
    if (!image.isAccepted)
      throw new Error(
        'Choose Use this image for each generated preview before creating the events.',
      )
    return image.file
  }

  /**
   * Returns the same key for all dates that share an image, or null if the date has its own image
   * or none.
   */
  function getSharedImageKey({ draft, occurrence, file }: EventToCreate): string | null {
    if (!file || draft.image_mode === 'generate_each') return null
    const imageId =
      draft.image_mode === 'upload'
        ? [draft.uid, file.name, file.size, file.lastModified].join(':')
        : getGeneratedImageKey(draft, occurrence, getReferenceFileVersion(draft))
    return `${imageId}:${draft.image_format}`
  }

  async function createEvents(items: readonly EventToCreate[]): Promise<string> {
    const prepared: EventToCreate[] = []
    for (const item of items) {
      const { draft, file } = item
      prepared.push({
        ...item,
        file: file && (await dependencies.prepareImage(file, draft.image_format)),
      })
    }
    for (const [index, item] of prepared.entries()) {
      if (!shouldContinueBatch())
        return 'Stopped after the current request. Confirmed events are listed below; remaining dates are not created.'
      await createOneEvent(item, `Saving event ${index + 1} of ${prepared.length}`)
    }
    removeDraftsWithImages(new Set(items.map(({ draft }) => draft.uid)))
    return 'All requested remaining events were created and verified.'
  }

  /** Removes empty drafts, and those whose events were created, together with their images. */
  function removeDraftsWithImages(createdDraftIds: ReadonlySet<string>) {
    // Images are stored by the `uid` of their draft, or by a key that starts with it.
    const belongsToOtherDraft = ([key]: [string, unknown]) =>
      !createdDraftIds.has(key.split(':')[0] ?? '')
    const keepImagesOfOtherDrafts = <Value>(all: Readonly<Record<string, Value>>) =>
      Object.fromEntries(Object.entries(all).filter(belongsToOtherDraft)) as Record<string, Value>
    setState(({ drafts, supplied, references, images }) => {
      const remainingDrafts = drafts.filter(
        (draft) => !createdDraftIds.has(draft.uid) && !isDraftUntouched(draft),
      )
      return {
        drafts: remainingDrafts.length > 0 ? remainingDrafts : [buildEventDraft()],
        supplied: keepImagesOfOtherDrafts(supplied),
        references: keepImagesOfOtherDrafts(references),
        images: keepImagesOfOtherDrafts(images),
      }
    })
  }

  async function createOneEvent(item: EventToCreate, progressText: string) {
    const { draft, occurrence, file } = item
    const sharedImageKey = getSharedImageKey(item)
    const previouslyUploadedMediaId = (sharedImageKey && sharedMediaIds.get(sharedImageKey)) || 0
    const imageToSend = previouslyUploadedMediaId ? null : file
    setState({ step: `${progressText}${imageToSend ? ' and its image' : ''} to WordPress…` })
    const mediaId = draft.image_mode === 'existing' ? draft.media_id : previouslyUploadedMediaId
    const payload = {
      ...createEventPayload(draft, occurrence, mediaId),
      ...(imageToSend && { image_index: 0 as const }),
    }
    const result = await dependencies
      .createEvent(payload, imageToSend)
      .catch((failure: unknown) => {
        if (mayHaveCreatedEvent(failure)) uncertainSlots.add(occurrence.slot)
        throw failure
      })
    const uploadedMediaId = result.events[0]?.media_id ?? 0
    if (sharedImageKey && uploadedMediaId > 0) sharedMediaIds.set(sharedImageKey, uploadedMediaId)
    setState(({ confirmed, created }) => ({
      confirmed: [...confirmed, occurrence.slot],
      created: [...created, { ...result, slot: occurrence.slot }],
    }))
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
      setState(({ drafts, supplied, references, images }) => ({
        drafts: drafts.filter((draft) => draft.uid !== uid),
        supplied: omitKey(supplied, uid),
        references: omitKey(references, uid),
        images: Object.fromEntries(
          Object.entries(images).filter(([key]) => !key.startsWith(`${uid}:`)),
        ),
      })),
    setOwnImage: (uid: string, file: File | null) =>
      setState(({ supplied }) => ({ supplied: setOrOmitKey(supplied, uid, file) })),
    setReferenceImage: (uid: string, file: File | null) =>
      setState(({ references }) => ({
        references: setOrOmitKey(references, uid, file && { file, version: createUuid() }),
      })),
    acceptImage: (key: string) =>
      setState(({ images }) => {
        const image = images[key]
        return image ? { images: { ...images, [key]: { ...image, isAccepted: true } } } : {}
      }),
    stop: () => setState({ isStopping: true }),
    generateEventImages: (uid: string, only?: string) => {
      const draft = getState().drafts.find((each) => each.uid === uid)
      return runBatchTask(
        'Preparing your event…',
        async () => (draft ? generateImagesForEventDraft(draft, only) : ''),
        (text) => text,
      )
    },
    async createVerifiedEvents() {
      let isSending = false
      await runBatchTask(
        'Preparing image upload copies…',
        async () => {
          const items = getEventsToCreate()
          isSending = true
          setState({ isCreating: true })
          return createEvents(items)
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

/** Returns whether event drafts or images would be lost if the user left. */
export const hasUnsavedEventDrafts = ({
  drafts,
  supplied,
  references,
  images,
  step,
}: BatchState): boolean =>
  step !== null ||
  !drafts.every(isDraftUntouched) ||
  [supplied, references, images].some((all) => Object.keys(all).length > 0)
