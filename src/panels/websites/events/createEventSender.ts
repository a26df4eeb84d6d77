import type { StoreApi } from 'zustand/vanilla'
import type { BatchDependencies, BatchState } from './createEventBatchStore.ts'
import {
  buildEventDraft,
  createEventPayload,
  eventOccurrences,
  isDraftUntouched,
  MAX_DATES,
  type EventDraft,
  type EventOccurrence,
} from './draft.ts'
import { mayHaveCreatedEvent } from './eventErrors.ts'
import { getImageFile, getGeneratedImageKey, omitImagesOfDrafts } from './eventImages.ts'

interface EventToSend {
  draft: EventDraft
  occurrence: EventOccurrence
  /**
   * The image to upload, unless another occurrence has already uploaded it. Null if the event has no
   * image, or one that is already on the site.
   */
  image: File | null
}

/**
 * Creates the events of a batch on the site, one by one. A repeating event is created as a separate
 * event for each of its occurrences. The same occurrence is never sent twice.
 */
export function createEventSender(
  { getState, setState }: StoreApi<BatchState>,
  { prepareImage, createEvent }: BatchDependencies,
) {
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
   * Returns the events that remain to be created. Throws an error for the user if anything is
   * missing.
   */
  function getEventsToSend(): EventToSend[] {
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
  function getRemainingEventsOfDraft(draft: EventDraft): EventToSend[] {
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

  async function sendEvents(events: readonly EventToSend[]): Promise<string> {
    const preparedEvents: EventToSend[] = []
    for (const event of events) {
      const image = event.image && (await prepareImage(event.image, event.draft.image_format))
      preparedEvents.push({ ...event, image })
    }
    for (const [index, event] of preparedEvents.entries()) {
      if (getState().isStopping)
        return 'Stopped after the current request. Confirmed events are listed below; remaining dates are not created.'
      await sendEvent(event, `Saving event ${index + 1} of ${preparedEvents.length}`)
    }
    removeFinishedDrafts(new Set(events.map(({ draft }) => draft.uid)))
    return 'All requested remaining events were created and verified.'
  }

  async function sendEvent(event: EventToSend, progressText: string) {
    const { draft, occurrence, image } = event
    const sharedImageKey = getSharedImageKey(event)
    // Another occurrence may have already uploaded the image.
    const sharedMediaId = sharedImageKey === null ? undefined : sharedMediaIds.get(sharedImageKey)
    const imageToUpload = sharedMediaId ? null : image
    const mediaId = draft.image_mode === 'existing' ? draft.media_id : (sharedMediaId ?? 0)
    setState({
      runningStep: `${progressText}${imageToUpload ? ' and its image' : ''} to WordPress…`,
    })
    const payload = {
      ...createEventPayload(draft, occurrence, mediaId),
      // Each request contains at most one image, so its index is always 0.
      ...(imageToUpload && { image_index: 0 as const }),
    }
    const result = await createEvent(payload, imageToUpload).catch((failure: unknown) => {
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
  function getSharedImageKey({ draft, occurrence, image }: EventToSend): string | null {
    if (!image || draft.image_mode === 'generate_each') return null
    const imageId =
      draft.image_mode === 'upload'
        ? [draft.uid, image.name, image.size, image.lastModified].join(':')
        : getGeneratedImageKey(getState(), draft, occurrence)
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

  return { getEventsToSend, sendEvents }
}
