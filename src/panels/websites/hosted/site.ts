import { createRefreshGroup } from '../../../kit/data/index.ts'
import { createClient, isAccepted, rethrowAsConflict } from '../../../lib/http.ts'
import { uuid } from '../../../lib/ids.ts'
import { pause } from '../../../lib/pause.ts'
import { fieldsOf, record, text, type Reader } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

/** One hosted site to read from and write to. The service answers once the site itself has confirmed it. */
export type SiteConnection = ReturnType<typeof createSite>

const FAILED = 'The workspace could not be loaded. Your existing site admin is still available.'
/** The same request goes out again, and nothing is made twice. */
const UNVERIFIED = 'The site did not confirm this. Please try again.'

export function createSite(siteId: number) {
  const request = createClient({
    base: path`/api/website-manager/qv-sites/${siteId}/workspace/`,
    errors: ['error'],
    fallback: FAILED,
    accept: isAccepted,
  })
  const once = createOnce(request, 'request_id')

  const optionsOf = <Data>(json: object, read: Reader<Data>) => ({
    json,
    fallback: UNVERIFIED,
    idAs: (id: string) => id.replaceAll('-', ''),
    read: within(read),
  })
  const add = <Data>(action: string, json: object, read: Reader<Data>) =>
    once.add(action, optionsOf(json, read)).then(({ data }) => data)
  const set = <Data>(action: string, json: object, read: Reader<Data>, of: unknown = action) =>
    once
      .set(action, { ...optionsOf(json, read), of })
      .then(({ data }) => data, namesVersion(json) ? rethrowAsConflict : undefined)

  return {
    /** Everything of the site that is shown: each write runs them, whatever else is being typed. */
    refreshes: createRefreshGroup(),
    read: <Data>(
      action: string,
      read: Reader<Data>,
      query: Record<string, string | number> = {},
      signal?: AbortSignal,
    ) => request(action, { query, signal, read: within(read) }).then(({ data }) => data),
    add,
    set,
    /** How the site would show a draft. It changes nothing there, so each one is a request of its own. */
    preview: (values: object): Promise<string> =>
      request('preview', {
        method: 'POST',
        json: { request_id: uuid(), values },
        read: within(record({ html: text })),
      }).then(({ data }) => data.html),
    /** The writes to a site's content: `change('media.save', { id, … }, readRecord)` makes one without an id. */
    change<Data>(action: string, values: object, read: Reader<Data>) {
      const { id } = fieldsOf(values)
      const json = { action, values }
      return id ? set('change', json, read, [action, id]) : add('change', json, read)
    },
  }
}

/** By then the list behind the form has the new name. No save that has worked seems to hang because of it. */
export const briefly = (refreshed: Promise<unknown>) => Promise.race([refreshed, pause(1000)])

/** What it is written over, if that was changed since, is refused. */
const VERSIONS = ['expected_hash', 'expected_updated_at', 'revision']
const namesVersion = (json: object) => {
  const sent = { ...json, ...fieldsOf(fieldsOf(json)['values']) }
  return VERSIONS.some((name) => name in sent)
}

/** The data of an answer that says of itself that all went well. */
const within =
  <Data>(read: Reader<Data>): Reader<{ data: Exclude<Data, undefined> } | undefined> =>
  (answer) => {
    const { success, data } = fieldsOf(answer)
    const found = success === true ? read(data) : undefined
    return found === undefined ? undefined : { data: found as Exclude<Data, undefined> }
  }
