import { createRefreshGroup } from '../../../kit/data/index.ts'
import { createHttpClient, isSuccessResponse } from '../../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../../lib/rethrowVersionErrorAsConflict.ts'
import { createUuid } from '../../../lib/ids.ts'
import { pause } from '../../../lib/pause.ts'
import { toObjectOrEmpty, object, text, type Reader } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

export type SiteConnection = ReturnType<typeof createSiteConnection>

const FAILED = 'The workspace could not be loaded. Your existing site admin is still available.'
/**
 * Error message if the site hasn't confirmed a write. Trying again is safe, because the same
 * request is repeated and nothing is created twice.
 */
const UNVERIFIED = 'Your site didn’t confirm this. Please try again.'

/**
 * Returns functions that send requests to one hosted website. The response to a change arrives
 * after the website has confirmed it.
 */
export function createSiteConnection(siteId: number) {
  const request = createHttpClient({
    base: path`/api/website-manager/qv-sites/${siteId}/workspace/`,
    errorMessageSources: ['error'],
    fallbackMessage: FAILED,
    isSuccess: isSuccessResponse,
  })
  const idempotentRequest = createIdempotentClient(request, 'request_id')

  const getWriteOptions = <Data>(json: object, read: Reader<Data>) => ({
    json,
    fallbackMessage: UNVERIFIED,
    formatId: (id: string) => id.replaceAll('-', ''),
    read: createDataReader(read),
  })

  /** Creates something. A retry after a lost response doesn't create it twice. */
  const create = <Data>(action: string, json: object, read: Reader<Data>) =>
    idempotentRequest.create(action, getWriteOptions(json, read))

  /**
   * Changes something that exists. A retry after a lost response isn't processed twice.
   *
   * `changedItem` identifies what the request changes, by default the `action`. It tells retries
   * from new changes: if a user marks a message as spam, undoes this and marks it again, the last
   * request isn't a retry of the first one.
   */
  function update<Data>(
    action: string,
    json: object,
    read: Reader<Data>,
    { changedItem = action }: { changedItem?: unknown } = {},
  ) {
    const response = idempotentRequest.update(action, {
      ...getWriteOptions(json, read),
      changedItem,
    })
    return hasVersionField(json) ? response.catch(rethrowVersionErrorAsConflict) : response
  }

  return {
    /** `refreshes.run()` reloads all displayed data of the site, for example after a write. */
    refreshes: createRefreshGroup(),
    read: <Data>(
      action: string,
      read: Reader<Data>,
      query: Record<string, string | number> = {},
      signal?: AbortSignal,
    ) => request(action, { query, signal, read: createDataReader(read) }),
    create,
    update,
    /**
     * Renders a draft as the site would display it. The request changes nothing, so a retry doesn't
     * have to reuse the ID of the failed request.
     */
    preview: (values: object): Promise<string> =>
      request('preview', {
        method: 'POST',
        json: { request_id: createUuid(), values },
        read: createDataReader(object({ html: text })),
      }).then(({ html }) => html),
    /**
     * Changes the site's content: `changeContent('media.save', { id, … }, readRecord)`. Without an
     * `id`, it creates a record.
     */
    changeContent<Data>(action: string, values: object, read: Reader<Data>) {
      const { id } = toObjectOrEmpty(values)
      const json = { action, values }
      return id
        ? update('change', json, read, { changedItem: [action, id] })
        : create('change', json, read)
    },
  }
}

/** Reader for responses whose `data` isn't needed. They only have to report success. */
export const ignoreResponseData = () => true

/**
 * Waits until the displayed lists have refreshed after a save, but for at most a second. Otherwise,
 * the finished save would seem to hang.
 */
export const waitAtMostOneSecond = (refreshPromise: Promise<unknown>) =>
  Promise.race([refreshPromise, pause(1000)])

/**
 * Request fields that identify the version of a record that a save replaces. The service rejects
 * the save if the record has a newer version.
 */
const VERSION_FIELDS = ['expected_hash', 'expected_updated_at', 'revision']
const hasVersionField = (json: object) => {
  const sentFields = { ...json, ...toObjectOrEmpty(toObjectOrEmpty(json)['values']) }
  return VERSION_FIELDS.some((name) => name in sentFields)
}

/**
 * Creates a reader for the `data` of a response. Responses without `success: true` are errors, also
 * those that `isSuccessResponse` accepts.
 */
const createDataReader =
  <Data>(read: Reader<Data>): Reader<Data | undefined> =>
  (response) => {
    const { success, data } = toObjectOrEmpty(response)
    return success === true ? read(data) : undefined
  }
