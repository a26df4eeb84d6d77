import { emitResourceChanged } from '../../kit/context/index.ts'
import { runAndTrackWork } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { creativesApi } from '../api.ts'
import { readSaveResponse } from '../designs/session/designRequests.ts'
import type { CreativeDesign } from '../document/records.ts'
import { createRetryableWriteClient, writeOnce } from '../writes.ts'

/**
 * Generating a new version of a mockup costs money. After a lost response, the next click therefore
 * repeats the same request, even much later. Otherwise, it generates another version.
 */
const newVersionWrites = createRetryableWriteClient(creativesApi, {
  neverExpires: true,
  storageKey: 'qv_creative_mockup_orders',
  shouldKeepId: canFailedRequestStillComplete,
})

export type DesignRevision = Pick<CreativeDesign, 'id' | 'revision'>

/** The chat's AI model and conversation, which the service uses to generate mockups. */
export interface ChatContext {
  selected_model: string
  thread_id: number | null
}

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

export const buildMockupWrite = (request: object, { selected_model, thread_id }: ChatContext) => ({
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
 * Returns the name under which the generation of a mockup's new version is tracked while it's
 * running. The text in which the user describes the changes is stored under the same name.
 */
export const getMockupChangeKey = (designId: number) => `mockup changes ${designId}` as const
