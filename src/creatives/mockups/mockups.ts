import { emitResourceChanged } from '../../kit/context/index.ts'
import { runAndTrackWork } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  toTextOrEmpty,
  type Read,
} from '../../lib/read.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { readDesignRevision } from '../document/readDesign.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { createRetryableWriteClient, sendWrite, writeOnce } from '../writes.ts'
import type { CreativeDocument, CreativeDesign } from '../document/records.ts'
import { loadDesign, readSaveResponse } from '../designs/session/designRequests.ts'

const readVersion = object({
  html: text,
  note: text,
  screens: list(object({ id: textId, name: text })),
})

/** One version of a clickable mockup, as a complete HTML page. */
export type MockupVersion = Read<typeof readVersion>

const readInteractive = object({
  origin: text,
  current: optional(readVersion),
  /** A proposed version that the user has not yet accepted or discarded. */
  candidate: optional(readVersion),
})

export type Mockup = Read<typeof readInteractive>

/** Returns the clickable mockup of a design, or null if it has none. */
export const getMockup = ({ interactive }: CreativeDocument): Mockup | null =>
  interactive ? readInteractive(interactive) : null

const readItem = object({
  id,
  title: text,
  /**
   * Kind of the mockup. "screen_flow" and "linked_html" are edited in the design editor, so they
   * open there.
   */
  kind: text,
  origin: text,
  revision: number,
  has_candidate: flag,
  has_current: flag,
})

export type MockupListItem = Read<typeof readItem>

export async function loadMockups(page: number, signal: AbortSignal) {
  const { items, next_page: next } = await creativesApi(
    `interactive?page=${page}&include_legacy=1`,
    null,
    { signal, read: object({ items: list(readItem), next_page: optional(number) }) },
  )
  return { items, hasMore: next !== null }
}

export type PrototypeRequest =
  | { action: 'generate'; instructions: string; replace_candidate: boolean; screens?: string[] }
  | { action: 'accept' | 'discard' | 'designer' }
  | { action: 'restore'; restore_revision: number }
  | { action: 'import'; file_id: number }

/** Loads the mockup as it was in an earlier revision of its design. */
export async function loadMockupRevision(
  designId: number,
  revision: number,
  signal: AbortSignal,
): Promise<Mockup> {
  const answer = await creativesApi(path`designs/${designId}/revisions/${revision}`, null, {
    signal,
  })
  const savedRevision = readDesignRevision(answer)
  const mockup = savedRevision && getMockup(savedRevision.document)
  if (!mockup) throw new Error('This revision predates the HTML prototype.')
  return mockup
}

type Saved = Pick<CreativeDesign, 'id' | 'revision'>

interface MockupRequestOptions {
  design: Saved | null
  /** Title of a new mockup. */
  title?: string
  selected_model: string
  thread_id: number | null
}

/**
 * Returns the name under which the generation of a mockup's new version is tracked while it's
 * running. The text in which the user describes the changes is stored under the same name.
 */
export const getMockupRevisionWorkKey = (id: number) => `mockup changes ${id}` as const

/**
 * Returns the name under which creating a mockup from a design is tracked while it's running. The
 * mockup has no ID yet, so the name contains the ID of the design.
 */
export const getMockupCreationKey = (designId: number) => `new mockup ${designId}` as const

export const isMockupCreationKey = (key: string): boolean => key.startsWith('new mockup ')

/**
 * Sends the requests that generate mockups, which costs money. Clicking again resends the request
 * with the same ID, even after a reload, so that the pages aren't generated twice. A new request
 * starts only when the pages are ready or have failed.
 */
const mockupWrites = createRetryableWriteClient(creativesApi, {
  neverExpires: true,
  key: 'qv_creative_mockup_orders',
  shouldKeepId: canFailedRequestStillComplete,
})

const designRequestIds = createRequestIdStore('mockups')

/** Sends a request that creates or changes a mockup. The service keeps all of its versions. */
export function sendMockupRequest(request: PrototypeRequest, options: MockupRequestOptions) {
  const write = buildMockupRequest(request, options)
  // Only requests to generate a mockup take long and cost money, so only they need to be tracked
  // and safe to retry.
  if (request.action !== 'generate' || !options.design) return writeOnce.add(write)
  return runAndTrackWork(getMockupRevisionWorkKey(options.design.id), () =>
    mockupWrites.create(write),
  )
}

/**
 * Generates a clickable mockup from a saved design. For the same version of the design, this
 * returns the existing mockup, unless it was archived.
 */
export const createMockupFromDesign = (
  { id, revision }: Saved,
  options: Omit<MockupRequestOptions, 'design'>,
) =>
  runAndTrackWork(getMockupCreationKey(id), async () => {
    const prototypeRequest = { action: 'generate', source_design_id: id, source_revision: revision }
    const write = buildMockupRequest(prototypeRequest, { ...options, design: null })
    const slot = `${id}`
    const createMockup = () =>
      designRequestIds.send(slot, revision, (request) => sendWrite(write, request))
    const wasRequestedBefore = designRequestIds.has(slot)
    const mockup = await createMockup()
    const isArchived = wasRequestedBefore && (await isDesignArchived(mockup.design))
    if (!isArchived) return mockup
    // With a new request ID, the service creates another mockup instead of returning this one.
    designRequestIds.release(slot)
    return createMockup()
  })

/**
 * Returns whether the mockup is archived, or false if it can't be loaded. In that case, the user
 * sees the error when the mockup opens.
 */
const isDesignArchived = ({ id }: Saved): Promise<boolean> =>
  loadDesign(id).then(
    ({ archived }) => archived,
    () => false,
  )

function buildMockupRequest(prototype_request: object, options: MockupRequestOptions) {
  const { design, title, selected_model, thread_id } = options
  const body = {
    ...(design && { design_id: design.id, expected_revision: design.revision }),
    ...(title && { document: { title } }),
    prototype_request,
    selected_model,
    ...(thread_id && { thread_id }),
  }
  return {
    path: 'interactive',
    takesLong: true,
    body,
    // Accept all responses here, even failed ones, because `read` rejects those without a design
    // and adds the status from the service to the error.
    isSuccess: () => true,
    read(answer: object) {
      const fields = toObjectOrEmpty(answer)
      if (!fields['design'])
        throw new RequestError(
          toTextOrEmpty(fields['message']) || 'No saved prototype was returned.',
          'json',
          0,
          fields,
        )
      const saved = readSaveResponse(answer)
      // Reload the designs, because the mockup may also be open as a design.
      emitResourceChanged(['creatives'])
      return saved
    },
  }
}
