import { randomUUID } from 'node:crypto'
import { expect, test as base, type APIRequestContext } from '@playwright/test'
import { fits, type LogEntry, type Staging } from '../service/world/control.ts'
import type { SignIn } from '../service/features/app/session.ts'
import type { Theme } from '../service/features/settings/themeCss.ts'
import { translate } from './translator.ts'

export { expect }

/** Drives the local service of one test from outside. */
export interface ServiceControl {
  /** Does what another of the user's browsers would: `ask('POST /api/daily-tasks', { title })`. */
  ask<Answer>(route: string, body?: object): Promise<Answer>
  /** Changes the next answer of a path: `stage('GET /api/folders', { status: 500 })`. */
  stage(route: string, staging: Omit<Staging, 'route'>): Promise<void>
  /** Lets the answers go that were staged with this `hold`. */
  release(hold: string): Promise<void>
  /** Forgets what is staged and releases what is held. */
  clear(): Promise<void>
  /** Work in the background that begins from now on runs until `finishJobs`. */
  holdJobs(): Promise<void>
  /** Completes all work in the background, such as a search that takes minutes. */
  finishJobs(): Promise<void>
  /** What the service has received on a path, oldest first. */
  log(route: string): Promise<LogEntry[]>
  /** Changes who is signed in; call it before the page opens. `{ user: { id: 12 } }` is Tom, of the staff. */
  signIn(facts: SignIn): Promise<void>
  /** Changes the account's look; call it before the page opens: `theme('light_clean')`. */
  theme(preset: Theme['preset'], shape?: Theme['shape']): Promise<void>
  publish(channel: string, event: string, data: unknown): Promise<void>
}

interface Options {
  /** The dashboard's template: the names on a full one would stand in other tests' way. */
  dashboard: string
  /** The browser translates each page: what it puts before the words, null for one that doesn't. */
  translation: string | null
}

/** What WebKit says of a request of the page’s own that a reload has cut off. */
const isCutOff = ({ message }: Error, baseURL: string) =>
  message.includes(new URL(baseURL).host) && message.endsWith('due to access control checks.')

/** Newer browsers answer a scroll with a promise. An effect that hands it on breaks its part once that closes. */
function answerScrolls() {
  for (const name of ['scrollIntoView', 'scrollBy', 'scrollTo'] as const) {
    const scroll = Element.prototype[name] as (...where: unknown[]) => void
    const answer = function (this: Element, ...where: unknown[]) {
      scroll.apply(this, where)
      return Promise.resolve()
    }
    Object.assign(Element.prototype, { [name]: answer })
  }
}

/**
 * Each test gets a service of its own, told apart by a cookie, and fails on any page error and on
 * any request that nobody answers or that breaks the service.
 */
export const test = base.extend<{ service: ServiceControl } & Options>({
  dashboard: ['none', { option: true }],
  translation: [process.env['TRANSLATE'] ? '' : null, { option: true }],
  service: [
    async ({ context, baseURL, dashboard, translation }, use) => {
      await context.addInitScript(answerScrolls)
      if (translation !== null) await context.addInitScript(translate, translation)
      await context.addCookies([{ name: 'qv-world', value: randomUUID(), url: baseURL! }])
      const { ask } = controlOf(context.request)
      await ask('PUT /api/dashboard/preferences', { quick_template: dashboard })
      const errors: Error[] = []
      context.on('weberror', (event) => {
        const error = event.error()
        if (!isCutOff(error, baseURL!)) errors.push(error)
      })
      await use(controlOf(context.request))
      const faults: unknown = await (await context.request.post('/local/end')).json()
      if (errors[0]) throw errors[0]
      expect(faults, 'requests that the service didn’t know, or that broke it').toEqual([])
    },
    { auto: true },
  ],
})

function controlOf(request: APIRequestContext): ServiceControl {
  const tell = async (command: string, data: unknown = null) => {
    await request.post(`/local/${command}`, { data: JSON.stringify(data), failOnStatusCode: true })
  }
  return {
    async ask<Answer>(route: string, data?: object) {
      const [method = '', path = ''] = route.split(' ')
      const headers = { 'X-CSRF-TOKEN': 'local-csrf-token' }
      const options = { method, headers, failOnStatusCode: true, ...(data && { data }) }
      return (await (await request.fetch(path, options)).json()) as Answer
    },
    stage: (route, staging) => tell('stage', { route, ...staging }),
    release: (hold) => tell('release', hold),
    clear: () => tell('clear'),
    holdJobs: () => tell('hold-jobs'),
    finishJobs: () => tell('finish-jobs'),
    signIn: (facts) => tell('session', facts),
    theme: (preset, shape = 'rounded') => tell('theme', { preset, shape }),
    publish: (channel, event, data) => tell('publish', { channel, event, data }),
    async log(route) {
      const [method, path = ''] = route.split(' ')
      const entries = (await (await request.get('/local/log')).json()) as LogEntry[]
      return entries.filter((entry) => entry.method === method && fits(entry.path, path))
    },
  }
}
