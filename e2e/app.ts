import { randomUUID } from 'node:crypto'
import { expect, test as base, type APIRequestContext } from '@playwright/test'
import { matchesPath, type LogEntry, type Staging } from '../service/world/control.ts'
import type { SignIn } from '../service/features/app/session.ts'
import type { Theme } from '../service/features/settings/themeCss.ts'
import { simulateBrowserTranslation } from './translator.ts'

export { expect }

/** Controls the local service of one test. */
export interface ServiceControl {
  /**
   * Sends a request to the service as if the same user had another browser open, for example
   * `request('POST /api/daily-tasks', { title })`.
   */
  request<Answer>(route: string, body?: object): Promise<Answer>
  /** Changes the next response of a route: `stageResponse('GET /api/folders', { status: 500 })`. */
  stageResponse(route: string, staging: Omit<Staging, 'route'>): Promise<void>
  /** Sends the responses that `stageResponse` has held back with this `hold` name. */
  release(hold: string): Promise<void>
  /** Removes all staged responses, and sends the responses that are still held back. */
  clearStagedResponses(): Promise<void>
  /** Keeps all background jobs that start after this call running until `finishJobs` is called. */
  holdJobs(): Promise<void>
  /** Completes all background jobs, such as a search that takes minutes. */
  finishJobs(): Promise<void>
  /** Returns the requests that the service has received for a route, oldest first. */
  getRequests(route: string): Promise<LogEntry[]>
  /**
   * Changes who is signed in. Call it before the page opens. For example, `{ user: { id: 12 } }`
   * signs in Tom, a staff member.
   */
  signIn(session: SignIn): Promise<void>
  /** Changes the account's theme. Call it before the page opens: `setTheme('light_clean')`. */
  setTheme(preset: Theme['preset'], shape?: Theme['shape']): Promise<void>
  publish(channel: string, event: string, data: unknown): Promise<void>
}

interface Options {
  /**
   * Template that fills the user's dashboard. By default, the dashboard is empty, because its texts
   * would match locators of other tests.
   */
  dashboard: string
  /**
   * Simulates a browser that translates each page. The string is put before each translated text;
   * null turns the translation off.
   */
  translation: string | null
}

/**
 * Returns whether an error is the one that WebKit throws when reloading the page aborts a request.
 */
const isErrorCausedByReload = ({ message }: Error, baseURL: string) =>
  message.includes(new URL(baseURL).host) && message.endsWith('due to access control checks.')

/**
 * Makes scroll methods return a promise, as newer browsers do. React effects that return this
 * promise by mistake then crash on cleanup, so the tests find them.
 */
function makeScrollMethodsReturnPromises() {
  for (const name of ['scrollIntoView', 'scrollBy', 'scrollTo'] as const) {
    const scroll = Element.prototype[name] as (...where: unknown[]) => void
    const scrollAndReturnPromise = function (this: Element, ...where: unknown[]) {
      scroll.apply(this, where)
      return Promise.resolve()
    }
    Object.assign(Element.prototype, { [name]: scrollAndReturnPromise })
  }
}

/**
 * Each test gets its own service, identified by a cookie. A test fails if the page throws an error,
 * or if a request is unknown to the service or makes it crash.
 */
export const test = base.extend<{ service: ServiceControl } & Options>({
  dashboard: ['none', { option: true }],
  translation: [process.env['TRANSLATE'] ? '' : null, { option: true }],
  service: [
    async ({ context, baseURL, dashboard, translation }, use) => {
      await context.addInitScript(makeScrollMethodsReturnPromises)
      if (translation !== null) await context.addInitScript(simulateBrowserTranslation, translation)
      await context.addCookies([{ name: 'qv-world', value: randomUUID(), url: baseURL! }])
      const { request } = createServiceControl(context.request)
      await request('PUT /api/dashboard/preferences', { quick_template: dashboard })
      const errors: Error[] = []
      context.on('weberror', (event) => {
        const error = event.error()
        if (!isErrorCausedByReload(error, baseURL!)) errors.push(error)
      })
      await use(createServiceControl(context.request))
      const faults: unknown = await (await context.request.post('/local/end')).json()
      if (errors[0]) throw errors[0]
      expect(faults, 'requests that the service didn’t know, or that broke it').toEqual([])
    },
    { auto: true },
  ],
})

function createServiceControl(request: APIRequestContext): ServiceControl {
  const sendTestServiceCommand = async (command: string, data: unknown = null) => {
    await request.post(`/local/${command}`, { data: JSON.stringify(data), failOnStatusCode: true })
  }
  return {
    async request<Answer>(route: string, data?: object) {
      const [method = '', path = ''] = route.split(' ')
      const headers = { 'X-CSRF-TOKEN': 'local-csrf-token' }
      const options = { method, headers, failOnStatusCode: true, ...(data && { data }) }
      return (await (await request.fetch(path, options)).json()) as Answer
    },
    stageResponse: (route, staging) => sendTestServiceCommand('stage', { route, ...staging }),
    release: (hold) => sendTestServiceCommand('release', hold),
    clearStagedResponses: () => sendTestServiceCommand('clear'),
    holdJobs: () => sendTestServiceCommand('hold-jobs'),
    finishJobs: () => sendTestServiceCommand('finish-jobs'),
    signIn: (session) => sendTestServiceCommand('session', session),
    setTheme: (preset, shape = 'rounded') => sendTestServiceCommand('theme', { preset, shape }),
    publish: (channel, event, data) => sendTestServiceCommand('publish', { channel, event, data }),
    async getRequests(route) {
      const [method, path = ''] = route.split(' ')
      const loggedRequests = (await (await request.get('/local/log')).json()) as LogEntry[]
      return loggedRequests.filter(
        (entry) => entry.method === method && matchesPath(entry.path, path),
      )
    },
  }
}
