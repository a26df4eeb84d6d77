import { createHttpClient } from '../../../lib/http.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import {
  flag,
  list,
  object,
  text,
  textId,
  toObjectOrEmpty,
  type Fields,
  type Read,
  type Reader,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import {
  readRecord,
  readRecordDetails,
  readSnapshot,
  type Snapshot,
  type UpdateSettings,
  type WorkspaceRecord,
} from './records.ts'

/**
 * A change at an external service that our service has prepared. It runs after the user has
 * approved it.
 */
const readAction = object({
  id: textId,
  status: text,
  message: text,
  warnings: list(text),
  arguments: toObjectOrEmpty,
  /** Whether it's still unknown if the external service has run the action. */
  uncertain: flag,
})

export type WorkspaceAction = Read<typeof readAction>

const readThread = object({
  messages: list(object({ id: textId, author: text, at: text, text })),
  coverage: text,
})

export type Thread = Read<typeof readThread>

const readEntry = object({
  observed_at: text,
  scope: text,
  summary: object({ kind: text, records: list(readRecord), coverage: text }),
})

export type ActivityEntry = Read<typeof readEntry>

/**
 * Returns whether a request about an action succeeded. If the response contains the action, the
 * request did succeed. `success: false` then only means that the action itself has failed.
 */
const isActionRequestSuccessful = ({ id, success }: Fields) => Boolean(id) || success !== false

const request = createHttpClient({
  base: '/api/integration-workspace/',
  errorMessageSources: ['message'],
  fallbackMessage: 'The workspace request could not finish.',
})

/** Returns functions that send the requests for the saved records of one external service. */
export function buildWorkspaceApiClient(provider: WorkspaceProvider) {
  const postWorkspaceAction = (actionPath: string, json: object) =>
    request(provider + actionPath, {
      method: 'POST',
      json,
      read: readAction,
      isSuccess: isActionRequestSuccessful,
    })
  return {
    /**
     * Loads a saved view. `query` contains its `scope`, and for views with several pages also
     * `offset` and `limit`.
     */
    loadSnapshot: (
      query: Record<string, string | number>,
      signal?: AbortSignal,
    ): Promise<Snapshot> => request(provider, { query, read: readSnapshot, signal }),
    loadSample: (viewType: string, signal?: AbortSignal): Promise<Snapshot> =>
      request(`${provider}/preview`, { query: { view: viewType }, read: readSnapshot, signal }),
    refresh: (viewId: string) =>
      request(`${provider}/refresh`, { method: 'POST', json: { scope: viewId } }),
    openView: (view: object) =>
      request(`${provider}/views`, {
        method: 'POST',
        json: view,
        read: object({ scope: textId }),
      }),
    async loadDetails(id: WorkspaceRecord['id'], viewId: string) {
      const address = provider + path`/records/${id}`
      const read = object({ record: readRecordDetails })
      return (await request(address, { query: { scope: viewId }, read })).record
    },
    loadThread: (id: WorkspaceRecord['id'], viewId: string) =>
      request(provider + path`/threads/${id}`, { query: { scope: viewId }, read: readThread }),
    prepareAction: (action: object) => postWorkspaceAction('/actions', action),
    decideAction: (id: string, approve: boolean) =>
      postWorkspaceAction(path`/actions/${id}`, { approve }),
    loadAction: (id: string) =>
      request(provider + path`/actions/${id}`, {
        read: readAction,
        isSuccess: isActionRequestSuccessful,
      }),
    async loadHistory(signal?: AbortSignal) {
      const read = object({ history: list(readEntry) })
      return (await request(`${provider}/history`, { read, signal })).history
    },
    saveSettings: (settings: UpdateSettings) =>
      request(`${provider}/settings`, { method: 'PUT', json: settings }),
    loadOptions: <Answer>(read: Reader<Answer>, signal?: AbortSignal) =>
      request(`${provider}/options`, { read, signal }),
    chooseConnection: (id: string) =>
      request(`${provider}/connection`, { method: 'PUT', json: { connection_uuid: id } }),
    loadLiveRecords: <Answer>(lookup: object, read: Reader<Answer>, signal?: AbortSignal) =>
      request(`${provider}/live`, { method: 'POST', json: lookup, read, signal }),
    testConnection: (signal: AbortSignal) =>
      request(`${provider}/test`, {
        method: 'POST',
        json: {},
        signal,
        timeoutMs: 30_000,
        fallbackMessage: 'Connection test unavailable.',
        read: object({ ok: flag, message: text, checked_at: text, coverage: text }),
      }),
  }
}

export type WorkspaceRequests = ReturnType<typeof buildWorkspaceApiClient>
