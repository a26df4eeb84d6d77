import type { Page } from '@playwright/test'
import type { LogEntry } from '../service/world/control.ts'
import type { SecretKey } from '../src/shell/device/device.ts'
import { test as base } from './app.ts'

export { expect } from '@playwright/test'

type StoredData = Partial<
  Record<SecretKey | 'launch-url' | 'opened-url' | 'push' | 'restored' | 'shared', string>
>

/**
 * The phone app, running in a browser that simulates a phone. `src/shell/device/desktop` contains
 * the simulated phone.
 */
export interface Phone {
  /** Starts the app on a phone that has stored this data. */
  start(storedData?: StoredData): Promise<void>
  /** Starts the app signed in. */
  startSignedIn(storedData?: StoredData): Promise<void>
  getStoredValue(key: keyof StoredData): Promise<string | null>
  /**
   * Returns the requests that the app itself has sent, without those of pages in the in-app
   * browser.
   */
  getRequests(): Promise<LogEntry[]>
}

export const test = base.extend<{ phone: Phone }>({
  // Turn off the simulated browser translation, because web views don't translate pages.
  translation: null,
  phone: async ({ page, context, baseURL }, provide) => {
    const home = new URL(baseURL!)
    home.port = String(Number(home.port) + 1)
    // The phone app sends no cookies, so this header tells the local service which test a request
    // belongs to.
    const testIdCookie = (await context.cookies(baseURL)).find(({ name }) => name === 'qv-world')
    await context.setExtraHTTPHeaders({ 'x-qv-world': testIdCookie!.value })

    const openAppWithStoredData = async (storedData: StoredData = {}) => {
      await page.goto(new URL('/favicon.svg', home).href)
      await page.evaluate(storeInPhoneCache, storedData)
      await page.goto(home.href)
    }
    await provide({
      start: openAppWithStoredData,
      startSignedIn: (storedData) =>
        openAppWithStoredData({ access_token: 'local-test', ...storedData }),
      getStoredValue: (key) => getPhoneCacheValue(page, key),
      async getRequests() {
        const requestLog = (await (await context.request.get('/local/log')).json()) as LogEntry[]
        return requestLog.filter(({ headers }) => headers['origin'] === home.origin)
      },
    })
  },
})

async function storeInPhoneCache(storedData: StoredData): Promise<void> {
  const cache = await caches.open('phone')
  for (const [key, value] of Object.entries(storedData))
    await cache.put(`/phone/${key}`, new Response(value))
}

const getPhoneCacheValue = (page: Page, key: string) =>
  page.evaluate(async (name) => {
    const response = await (await caches.open('phone')).match(`/phone/${name}`)
    return response ? response.text() : null
  }, key)
