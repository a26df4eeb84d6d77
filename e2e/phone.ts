import type { Page } from '@playwright/test'
import type { LogEntry } from '../service/world/control.ts'
import type { SecretKey } from '../src/shell/device/device.ts'
import { test as base } from './app.ts'

export { expect } from '@playwright/test'

type StoredData = Partial<
  Record<SecretKey | 'launch-url' | 'opened-url' | 'push' | 'restored' | 'shared', string>
>

/**
 * The phone shell, running on a phone that the browser simulates. See `src/shell/device/desktop`.
 */
export interface Phone {
  /** Starts the app on a phone that has stored this data. */
  start(memory?: StoredData): Promise<void>
  /** Starts the app signed in. */
  startSignedIn(memory?: StoredData): Promise<void>
  getStoredValue(key: keyof StoredData): Promise<string | null>
  /**
   * Returns the requests that the app itself has sent, without those of pages in the in-app
   * browser.
   */
  getRequests(): Promise<LogEntry[]>
}

export const test = base.extend<{ phone: Phone }>({
  // Web views don't translate pages.
  translation: null,
  phone: async ({ page, context, baseURL }, provide) => {
    const home = new URL(baseURL!)
    home.port = String(Number(home.port) + 1)
    // The shell sends no cookies, so a header identifies the test's own service.
    const world = (await context.cookies(baseURL)).find(({ name }) => name === 'qv-world')
    await context.setExtraHTTPHeaders({ 'x-qv-world': world!.value })

    const start = async (memory: StoredData = {}) => {
      await page.goto(new URL('/favicon.svg', home).href)
      await page.evaluate(storeData, memory)
      await page.goto(home.href)
    }
    await provide({
      start,
      startSignedIn: (memory) => start({ access_token: 'local-test', ...memory }),
      getStoredValue: (key) => getStoredValue(page, key),
      async getRequests() {
        const log = (await (await context.request.get('/local/log')).json()) as LogEntry[]
        return log.filter(({ headers }) => headers['origin'] === home.origin)
      },
    })
  },
})

async function storeData(memory: StoredData): Promise<void> {
  const cache = await caches.open('phone')
  for (const [key, value] of Object.entries(memory))
    await cache.put(`/phone/${key}`, new Response(value))
}

const getStoredValue = (page: Page, key: string) =>
  page.evaluate(async (name) => {
    const response = await (await caches.open('phone')).match(`/phone/${name}`)
    return response ? response.text() : null
  }, key)
