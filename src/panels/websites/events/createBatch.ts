/*
 * Holds event drafts, their images and the progress of the work in one store, and runs two kinds
 * of tasks on them: generating images and creating events. Both go through `run`, which admits one
 * task at a time and turns errors into text in the state. Creating events first collects and
 * checks every date, then prepares the images, and only then sends the dates one after another.
 * Confirmed slots are skipped in the next attempt, and a slot with an unclear result blocks it, so
 * that a date isn't sent twice.
 */
import { createStore } from 'zustand/vanilla'
import { uuid } from '../../../lib/ids.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import {
  editDraft,
  eventOccurrences,
  eventPayload,
  imageKey,
  imageOccurrences,
  imagePrompt,
  isGenerated,
  isUntouched,
  MAX_DATES,
  newEventDraft,
  type EventDraft,
  type EventOccurrence,
  type EventPayload,
} from './draft.ts'
import { isUncertain, type CreatedEvents, type EventImageOrder } from './requests.ts'

/**
 * A generated image starts out as not accepted, also when it replaces an accepted one. Events
 * can't be created with it until the user accepts it.
 */
export interface MadeImage {
  file: File
  /** The user has reviewed the image and wants to use it. */
  isAccepted: boolean
}

export interface BatchState {
  drafts: readonly EventDraft[]
  /** Finished images that the user has chosen, by the event's `uid`. */
  supplied: Readonly<Record<string, File>>
  /** Reference images for generating others, by the event's `uid`. */
  references: Readonly<Record<string, { file: File; version: string }>>
  /** Generated images, by their `imageKey`. */
  images: Readonly<Record<string, MadeImage>>
  /** Slots of the dates that the site has confirmed. */
  confirmed: readonly string[]
  /**
   * One entry for each confirmed date, holding the site's full answer.
   */
  created: readonly (CreatedEvents & { slot: string })[]
  /** Describes the running step. Null if nothing is running. */
  step: string | null
  /** The running step creates events on the site, one by one. */
  isCreating: boolean
  /**
   * Set by `stop` and read between requests. `run` clears it when a task starts and when it ends.
   */
  isStopping: boolean
  status: string
  error: string | null
}

/** Functions that the batch depends on. Tests replace them. */
export interface BatchPorts {
  /**
   * `onSaved` is called before the promise resolves, to show that only the preview is still
   * loading.
   */
  makeImage: (key: string, order: EventImageOrder, onSaved: () => void) => Promise<File>
  /**
   * The image is null if the event has none, or if it refers to one that is already in WordPress.
   */
  createEvent: (event: EventPayload, image: File | null) => Promise<CreatedEvents>
  prepare: (image: File, format: EventDraft['image_format']) => Promise<File>
  /** Called when the site may have new events. */
  onCreated: () => unknown
}

export type Batch = ReturnType<typeof createBatch>

/**
 * One date to create. A draft with three open dates becomes three items that share the same draft.
 */
interface Item {
  draft: EventDraft
  occurrence: EventOccurrence
  file: File | null
}

const without = <Value>(all: Readonly<Record<string, Value>>, key: string) =>
  Object.fromEntries(Object.entries(all).filter(([name]) => name !== key))

/**
 * Null removes the entry instead of storing null. `hasWork` relies on this, because it counts keys
 * and not values.
 */
const withOne = <Value>(
  all: Readonly<Record<string, Value>>,
  key: string,
  value: Value | null,
): Record<string, Value> => (value === null ? without(all, key) : { ...all, [key]: value })

/** Creates events one by one, and never sends the same date twice. */
export function createBatch(ports: BatchPorts) {
  const store = createStore<BatchState>(() => ({
    drafts: [newEventDraft()],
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
  /** Slots of the dates that may exist on the site, because their request had no clear result. */
  const uncertain = new Set<string>()
  /** WordPress media IDs of images that several dates share, by `sharedKey`. */
  const media = new Map<string, number>()

  // The version goes into `imageKey`, so an image is looked up together with the reference it was
  // made from. Undefined if the draft has no reference.
  const versionOf = ({ uid }: EventDraft) => getState().references[uid]?.version
  const isContinuing = () => !getState().isStopping

  /** Runs one task at a time. An error ends the task and keeps all input. */
  async function run(
    first: string,
    work: () => Promise<string>,
    explain: (text: string) => string,
  ) {
    // A second call returns silently and isn't queued. There is no `await` between this check and
    // setting the step, so two quick clicks can't both get through.
    if (getState().step !== null) return
    // Resetting `isStopping` matters because `stop` can also be called when nothing is running,
    // which would otherwise end this task at its first check.
    setState({ step: first, isStopping: false, error: null, status: '' })
    try {
      setState({ status: await work() })
    } catch (failure) {
      // The failure isn't thrown again, so callers continue normally after `run` and the cleanup
      // below is reached in either case.
      setState({ error: explain(messageOf(failure)) })
    }
    // If the step stayed set, every later task would be refused.
    setState({ step: null, isCreating: false, isStopping: false })
  }

  // Without `only`, fills the gaps: if the second of three images exists, the first and third are
  // generated. With `only`, replaces just the image with that key. Each image is stored as soon as
  // it is finished, so a retry after an error continues where it ended.
  async function generateImages(draft: EventDraft, only?: string): Promise<string> {
    const reference = getState().references[draft.uid]?.file ?? null
    const { reference_mode: mode } = draft
    const occurrences = imageOccurrences(draft)
    if (mode !== 'none' && !reference)
      throw new Error('Upload a reference image before generating.')
    if (mode === 'edit' && !draft.image_prompt.trim())
      throw new Error('Describe what to change and what to preserve in the supplied image.')
    for (const [index, occurrence] of occurrences.entries()) {
      if (!isContinuing()) return 'Image preparation stopped after the current request.'
      const key = imageKey(draft, occurrence, versionOf(draft))
      if (only ? key !== only : getState().images[key]) continue
      // The old image is removed before the request. If the replacement fails, the draft has no
      // image for this key and events can't be created until there is a new one.
      if (only) setState(({ images }) => ({ images: without(images, key) }))
      setState({
        step: only
          ? 'Generating replacement image…'
          : `Generating image ${index + 1} of ${occurrences.length}…`,
      })
      const order = { prompt: imagePrompt(draft, occurrence), mode, reference }
      const file = await ports.makeImage(key, order, () =>
        setState({ step: 'Loading your image preview…' }),
      )
      // Merges into the images as they are now, not as they were before the request was awaited.
      setState(({ images }) => ({ images: { ...images, [key]: { file, isAccepted: false } } }))
    }
    return 'Images are ready to review. Creating events is a separate step.'
  }

  /** Collects the events to create. Throws if anything is missing, before the first one is sent. */
  function collect(): Item[] {
    const { drafts, confirmed } = getState()
    // A draft with neither title nor description counts as empty and is skipped without an error,
    // even if it has an image.
    const items = drafts
      .filter(({ title, description }) => title.trim() || description.trim())
      .flatMap((draft) => {
        if (draft.copy_mode === 'ai' && !(draft.copy_text.trim() && draft.copy_approved))
          throw new Error(
            'Generate and review the event copy, then choose Use this copy. Or select Use my own copy to publish your text without AI rewriting.',
          )
        // Confirmed dates are removed before the checks below, so they can't cause an error any
        // more. A series of five dates with two confirmed gives three items.
        return eventOccurrences(draft)
          .filter(({ slot }) => !confirmed.includes(slot))
          .map((occurrence) => {
            // The event may already exist, so sending it again could duplicate it. One such date
            // stops the whole collection, including other drafts, and the slot stays marked as
            // long as this batch exists.
            if (uncertain.has(occurrence.slot))
              throw new Error(
                'A previous attempt for this event has an uncertain result. Check WordPress and resolve that result before starting a new request; changing the image format must not create a duplicate.',
              )
            return { draft, occurrence, file: fileFor(draft, occurrence) }
          })
      })
    if (items.length === 0)
      throw new Error(
        'Add a new event title and start date/time. Previously completed events will not be created again.',
      )
    // The limit counts the open dates of all drafts together: two drafts with 30 each make 60 and
    // are refused.
    if (items.length > MAX_DATES)
      throw new Error(
        'Create up to 52 events at a time. Split larger series into separate requests.',
      )
    return items
  }

  // Finds the image file to send for a date. Null is a valid result and means that no file is
  // needed, while a missing or unaccepted image throws.
  function fileFor(draft: EventDraft, occurrence: EventOccurrence): File | null {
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
    if (!isGenerated(draft)) return null
    // Uses the same key as `generateImages`. If a change to the draft or its reference leads to
    // another key, the earlier image isn't found and a new one is required.
    const image = images[imageKey(draft, occurrence, versionOf(draft))]
    if (!image)
      throw new Error('Generate and review all requested images before creating the events.')
    if (!image.isAccepted)
      throw new Error(
        'Choose Use this image for each generated preview before creating the events.',
      )
    return image.file
  }

  /**
   * The same key for all dates with the same image. Null if the date has its own image, or none.
   */
  function sharedKey({ draft, occurrence, file }: Item): string | null {
    if (!file || draft.image_mode === 'generate_each') return null
    const own =
      draft.image_mode === 'upload'
        ? [draft.uid, file.name, file.size, file.lastModified].join(':')
        : imageKey(draft, occurrence, versionOf(draft))
    // The format is part of the key because each format gets its own prepared copy, so an image in
    // another format has to be uploaded separately.
    return `${own}:${draft.image_format}`
  }

  async function createEvents(items: readonly Item[]): Promise<string> {
    const prepared: Item[] = []
    // All images are prepared before the first event is sent. If one can't be prepared, nothing
    // has been created yet.
    for (const item of items) {
      const { draft, file } = item
      prepared.push({ ...item, file: file && (await ports.prepare(file, draft.image_format)) })
    }
    // The order matters: a date can reuse the media ID that an earlier one returned. If the loop
    // ends early, by stopping or by an error, the cleanup below is skipped and the drafts remain
    // for another attempt.
    for (const [index, item] of prepared.entries()) {
      if (!isContinuing())
        return 'Stopped after the current request. Confirmed events are listed below; remaining dates are not created.'
      await createOne(item, `Saving event ${index + 1} of ${prepared.length}`)
    }
    // Keep unfinished drafts and their images.
    const sent = new Set(items.map(({ draft }) => draft.uid))
    // Uploads and references are stored under the plain `uid`, images under a key that starts with
    // it. The part before the first colon is therefore the `uid` in both cases: `a1` and `a1:x`
    // both give `a1`.
    const isLeft = ([key]: [string, unknown]) => !sent.has(key.split(':')[0] ?? '')
    const left = <Value>(all: Readonly<Record<string, Value>>) =>
      Object.fromEntries(Object.entries(all).filter(isLeft)) as Record<string, Value>
    // Removes the drafts that were sent and the untouched ones. If none is left, a new empty draft
    // takes their place. The confirmed slots are kept.
    setState(({ drafts, supplied, references, images }) => {
      const others = drafts.filter((draft) => !sent.has(draft.uid) && !isUntouched(draft))
      return {
        drafts: others.length > 0 ? others : [newEventDraft()],
        supplied: left(supplied),
        references: left(references),
        images: left(images),
      }
    })
    return 'All requested remaining events were created and verified.'
  }

  async function createOne(item: Item, step: string) {
    const { draft, occurrence, file } = item
    const shared = sharedKey(item)
    // 0 stands for no known media ID, whether the date shares no image or the shared one hasn't
    // been uploaded yet. For a generated image shared by three dates, the first sends the file and
    // gets, say, ID 41. The other two then send 41 and no file.
    const known = (shared && media.get(shared)) || 0
    const sent = known ? null : file
    setState({ step: `${step}${sent ? ' and its image' : ''} to WordPress…` })
    const mediaId = draft.image_mode === 'existing' ? draft.media_id : known
    const payload = {
      ...eventPayload(draft, occurrence, mediaId),
      ...(sent && { image_index: 0 as const }),
    }
    // Only an unclear result marks the slot. After a clear failure the date can be sent again.
    // Both end the batch, because the failure is thrown on to `run`.
    const answer = await ports.createEvent(payload, sent).catch((failure: unknown) => {
      if (isUncertain(failure)) uncertain.add(occurrence.slot)
      throw failure
    })
    // Without an event or a media ID in the answer nothing is remembered, and the next date sends
    // the file itself.
    const mediaOfFirst = answer.events[0]?.media_id ?? 0
    if (shared && mediaOfFirst > 0) media.set(shared, mediaOfFirst)
    // Recorded right after each answer, so that a failure at a later date doesn't lose the earlier
    // confirmations.
    setState(({ confirmed, created }) => ({
      confirmed: [...confirmed, occurrence.slot],
      created: [...created, { ...answer, slot: occurrence.slot }],
    }))
  }

  return {
    getState,
    subscribe: store.subscribe,
    // Clears the error, since it may be about the input that is being changed. An unknown `uid`
    // changes no draft.
    edit: (uid: string, changes: Partial<EventDraft>) =>
      setState(({ drafts }) => ({
        error: null,
        drafts: drafts.map((draft) => (draft.uid === uid ? editDraft(draft, changes) : draft)),
      })),
    /** A draft with content replaces the empty ones. */
    add: (draft = newEventDraft()) =>
      setState(({ drafts }) => ({
        error: null,
        drafts: isUntouched(draft)
          ? [...drafts, draft]
          : [...drafts.filter((other) => !isUntouched(other)), draft],
      })),
    // The colon in the prefix keeps the images of other drafts: `a1:` doesn't match a key that
    // starts with `a10:`. Slots that are already confirmed stay recorded.
    remove: (uid: string) =>
      setState(({ drafts, supplied, references, images }) => ({
        drafts: drafts.filter((draft) => draft.uid !== uid),
        supplied: without(supplied, uid),
        references: without(references, uid),
        images: Object.fromEntries(
          Object.entries(images).filter(([key]) => !key.startsWith(`${uid}:`)),
        ),
      })),
    setOwnImage: (uid: string, file: File | null) =>
      setState(({ supplied }) => ({ supplied: withOne(supplied, uid, file) })),
    setReferenceImage: (uid: string, file: File | null) =>
      setState(({ references }) => ({
        references: withOne(references, uid, file && { file, version: uuid() }),
      })),
    accept: (key: string) =>
      setState(({ images }) => {
        // The key may be gone, for example while a replacement is being generated. The state then
        // stays as it is.
        const image = images[key]
        return image ? { images: { ...images, [key]: { ...image, isAccepted: true } } } : {}
      }),
    // Only sets a flag. The current request isn't aborted, and the loops check the flag before
    // they start the next one.
    stop: () => setState({ isStopping: true }),
    generateEventImages: (uid: string, only?: string) => {
      // The task works with the draft as it is at the time of the call. If there is none with this
      // `uid`, it ends with an empty status.
      const draft = getState().drafts.find((each) => each.uid === uid)
      return run(
        'Preparing your event…',
        async () => (draft ? generateImages(draft, only) : ''),
        (text) => text,
      )
    },
    async createVerifiedEvents() {
      // Becomes true once `collect` has passed, which separates errors in the input from failures
      // while sending. The state can't tell this after `run`, because `isCreating` has been reset
      // by then.
      let isSending = false
      await run(
        'Preparing image upload copies…',
        async () => {
          const items = collect()
          isSending = true
          setState({ isCreating: true })
          return createEvents(items)
        },
        (text) =>
          isSending
            ? `${text} Your entries are retained. Confirmed events below will be skipped if you continue this series.`
            : text,
      )
      // Also called after a failure or a stop, because some of the events may exist. It isn't
      // called if the input was rejected or another task was running.
      if (isSending) await ports.onCreated()
    },
  }
}

/** Whether work would be lost if the user left. */
export const hasWork = ({ drafts, supplied, references, images, step }: BatchState): boolean =>
  step !== null ||
  !drafts.every(isUntouched) ||
  [supplied, references, images].some((all) => Object.keys(all).length > 0)
