import { emitResourceChanged } from '../../kit/context/index.ts'
import { runAndTrackWork } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { creativesApi } from '../api.ts'
import { loadDesign, readSaveResponse } from '../designs/session/designRequests.ts'
import type { CreativeDesign } from '../document/records.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { createRetryableWriteClient, sendWrite, writeOnce } from '../writes.ts'

// Generating a mockup costs money, so the same request must not be paid for twice by accident. If the
// user sends it again:
// - The first mockup of a design (`firstMockupRequestIds`): the service returns the existing mockup.
// - A new version of a mockup (`newVersionWrites`): the service generates another version, unless the
//   response to the last request was lost.
// Everything that is free uses `writeOnce`.

const firstMockupRequestIds = createRequestIdStore('mockups')

const newVersionWrites = createRetryableWriteClient(creativesApi, {
  neverExpires: true,
  storageKey: 'qv_creative_mockup_orders',
  shouldKeepId: canFailedRequestStillComplete,
})

type DesignRevision = Pick<CreativeDesign, 'id' | 'revision'>

/** The chat's AI model and conversation, which the service uses to generate mockups. */
interface ChatContext {
  selected_model: string
  thread_id: number | null
}

/**
 * Generates a clickable mockup from a saved design. If this revision of the design already has one,
 * returns that mockup instead, unless it was archived.
 */
export const createMockupFromDesign = (
  { id, revision }: DesignRevision,
  title: string,
  chat: ChatContext,
) =>
  runAndTrackWork(getMockupCreationKey(id), async () => {
    const requestName = `${id}`
    const wasRequestedBefore = firstMockupRequestIds.has(requestName)
    const write = buildCreationWrite({ id, revision }, title, chat)
    const getExistingOrNewMockup = () =>
      firstMockupRequestIds.send(requestName, revision, (requestId) => sendWrite(write, requestId))

    const mockup = await getExistingOrNewMockup()
    const isArchived = wasRequestedBefore && (await isMockupArchived(mockup.design))
    if (!isArchived) return mockup
    // The service returns the archived mockup for as long as the request has the same ID.
    firstMockupRequestIds.release(requestName)
    return getExistingOrNewMockup()
  })

const buildCreationWrite = ({ id, revision }: DesignRevision, title: string, chat: ChatContext) =>
  buildMockupWrite(
    {
      document: { title },
      prototype_request: { action: 'generate', source_design_id: id, source_revision: revision },
    },
    chat,
  )

/**
 * Returns whether the mockup is archived, or false if it can't be loaded. In that case, the user
 * sees the error when the mockup opens.
 */
const isMockupArchived = ({ id }: DesignRevision): Promise<boolean> =>
  loadDesign(id).then(
    ({ archived }) => archived,
    () => false,
  )

/** Saves an HTML file from My Files as a new mockup. */
export const importMockup = (file_id: number, title: string, chat: ChatContext) =>
  writeOnce.create(
    buildMockupWrite(
      { document: { title }, prototype_request: { action: 'import', file_id } },
      chat,
    ),
  )

export type PrototypeRequest =
  | { action: 'generate'; instructions: string; replace_candidate: boolean; screens?: string[] }
  | { action: 'accept' | 'discard' | 'designer' }
  | { action: 'restore'; restore_revision: number }

/** Changes the mockup of a design. The service keeps all of its versions. */
export function sendMockupChange(
  { id, revision }: DesignRevision,
  change: PrototypeRequest,
  chat: ChatContext,
) {
  const write = buildMockupWrite(
    { design_id: id, expected_revision: revision, prototype_request: change },
    chat,
  )
  return change.action === 'generate'
    ? runAndTrackWork(getMockupChangeKey(id), () => newVersionWrites.create(write))
    : writeOnce.create(write)
}

const buildMockupWrite = (request: object, { selected_model, thread_id }: ChatContext) => ({
  path: 'interactive',
  takesLong: true,
  body: { ...request, selected_model, ...(thread_id && { thread_id }) },
  // Accept all responses here, even failed ones, because `read` rejects those without a design and
  // adds the status from the service to the error.
  isSuccess: () => true,
  read(response: object) {
    const fields = toObjectOrEmpty(response)
    if (!fields['design'])
      throw new RequestError(
        toTextOrEmpty(fields['message']) || 'No saved prototype was returned.',
        'json',
        0,
        fields,
      )
    const saved = readSaveResponse(response)
    // Reload the designs, because the mockup may also be open as a design.
    emitResourceChanged(['creatives'])
    return saved
  },
})

/**
 * Returns the name under which creating a mockup from a design is tracked while it's running. The
 * mockup has no ID yet, so the name contains the ID of the design.
 */
export const getMockupCreationKey = (designId: number) => `new mockup ${designId}` as const

export const isMockupCreationKey = (key: string): boolean => key.startsWith('new mockup ')

/**
 * Returns the name under which the generation of a mockup's new version is tracked while it's
 * running. The text in which the user describes the changes is stored under the same name.
 */
export const getMockupChangeKey = (designId: number) => `mockup changes ${designId}` as const
