/*
 * Sends the requests that load and change people, their entries and reminders. Loading uses
 * `request` directly, while changes pass through `write`, which makes errors readable. Adding,
 * merging and setting reminders also go through `idempotentRequest`, which is built on `write` and
 * therefore reports errors the same way.
 */
import { wrapHttpClient, createHttpClient, RequestError } from '../../../lib/http.ts'
import { list, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readPerson, type EntryId, type MyFactsPerson } from './people.ts'
import { toReadableError } from './peopleErrors.ts'

/** Relationships are stored as facts. */
export type EntryKind = 'fact' | 'date'

const request = createHttpClient({
  base: '/api/my-facts',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Request failed (${status})`,
})

export async function loadPeople(signal: AbortSignal): Promise<readonly MyFactsPerson[]> {
  const { people } = await request('', {
    signal,
    read: object({ people: list(readPerson) }),
    retry419: true,
    fallbackMessage: 'Could not load People & Dates.',
  })
  return people
}

/** Like `request`, but errors contain a readable message instead of the service's error code. */
const write = wrapHttpClient(request, async (call) => {
  try {
    // The `await` is needed here. Without it, a rejected promise would leave the function before
    // `catch` could translate the error.
    return await call()
  } catch (failure) {
    throw failure instanceof RequestError ? toReadableError(failure) : failure
  }
})

const idempotentRequest = createIdempotentClient(write)

/**
 * Adds an entry about a person. The service can reject it with a successful status code.
 * `defaultErrorMessage` is shown if the service gives no reason.
 */
export const addPersonEntry = (json: object, defaultErrorMessage = 'Could not save that entry.') =>
  idempotentRequest.create('', {
    json,
    // A rejection with status 200 shows `defaultErrorMessage`, whereas status 500 gives "Request
    // failed (500)".
    fallbackMessage: (status) =>
      status < 400 ? defaultErrorMessage : `Request failed (${status})`,
    // A response without `success` counts as successful, unless `error` or `status` says
    // otherwise.
    isSuccess: ({ success, error, status }) =>
      success !== false && !error && status !== 'conflict' && status !== 'rejected',
  })

export const savePerson = (personId: number, json: object) =>
  write(path`/subject/${personId}`, { method: 'PATCH', json })

/**
 * `kind` becomes part of the path, so relationships must be passed as "fact".
 */
export const saveEntry = (kind: EntryKind, id: EntryId, json: object) =>
  write(path`/${kind}/${id}`, { method: 'PATCH', json })

export const deletePerson = (personId: number) =>
  write(path`/subject/${personId}`, { method: 'DELETE' })

export const deleteEntry = (kind: EntryKind, id: EntryId) =>
  write(path`/${kind}/${id}`, { method: 'DELETE' })

/**
 * The order of the arguments matters: the duplicate is addressed in the path, and the person to
 * keep is the target in the body.
 */
export const mergePeople = (duplicate: MyFactsPerson, keptPerson: MyFactsPerson) =>
  idempotentRequest.create(path`/subject/${duplicate.subject_id}/merge`, {
    identity: [duplicate.subject_id, keptPerson.subject_id],
    json: {
      target_subject_id: keptPerson.subject_id,
      source_revision: duplicate.revision,
      target_revision: keptPerson.revision,
    },
  })

/**
 * The offset of one month is repeated in the alert that `remind` shows, so change both together.
 */
export const createReminder = (dateId: EntryId) =>
  idempotentRequest.update(path`/date/${dateId}/remind`, {
    read: object({ next_at: text }),
    json: { offset_value: 1, offset_unit: 'months' },
  })
