import { expect, test } from '@playwright/test'
import { getAppOrigin } from './getAppOrigin.ts'

/** Network speed of an average phone. */
const LINE = { latency: 150, downloadThroughput: 200 * 1024, uploadThroughput: 100 * 1024 }
const SLOWER_PROCESSOR = 4
/**
 * Network round trips that the page needs: one for the HTML, and one for the files that it
 * references.
 */
const ROUND_TRIPS = 2

declare global {
  interface Window {
    /** When the composer became usable, in ms since the page started loading. */
    usableAt?: number
  }
}

/**
 * The app renders nothing until the list of conversations has loaded. This test checks that waiting
 * for it adds little to the time that the network needs anyway.
 */
test('on a slow network, the composer can be used almost as soon as the files that it needs have loaded', async ({
  page,
  baseURL,
}) => {
  test.setTimeout(120_000)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Network.enable')
  await devtools.send('Network.emulateNetworkConditions', { offline: false, ...LINE })
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER_PROCESSOR })

  /** Files that were transferred over the network, by request ID. */
  const transferredFiles = new Map<string, { name: string; bytes: number }>()
  const ignoreCachedFile = ({ requestId }: { requestId: string }) =>
    transferredFiles.delete(requestId)
  devtools.on('Network.requestWillBeSent', ({ requestId, request }) => {
    transferredFiles.set(requestId, { name: new URL(request.url).pathname, bytes: 0 })
  })
  devtools.on('Network.requestServedFromCache', ignoreCachedFile)
  devtools.on('Network.responseReceived', (answer) => {
    if (answer.response.fromDiskCache) ignoreCachedFile(answer)
  })
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const request = transferredFiles.get(requestId)
    if (request) request.bytes = encodedDataLength
  })
  await page.addInitScript(() => {
    new MutationObserver((_changes, watcher) => {
      if (!document.querySelector('textarea[aria-label="Message"]:enabled')) return
      watcher.disconnect()
      window.usableAt = performance.now()
    }).observe(document, { childList: true, subtree: true })
  })
  await page.goto(`${getAppOrigin(baseURL)}/v2/chat`)
  const usableAt = await (await page.waitForFunction(() => window.usableAt)).jsonValue()
  await page.waitForLoadState('networkidle')

  const named = await page
    .locator('head script[src], head link:is([rel=stylesheet], [as=fetch])')
    .evaluateAll((tags) => tags.map((tag) => tag.getAttribute('src') ?? tag.getAttribute('href')))
  const needed = ['/v2/chat', ...named]
  const requests = [...transferredFiles.values()]
  const bytes = requests
    .filter(({ name }) => needed.includes(name))
    .reduce((sum, request) => sum + request.bytes, 0)
  const minimumLoadMs = (bytes / LINE.downloadThroughput) * 1000 + ROUND_TRIPS * LINE.latency
  const names = requests.map(({ name }) => name)
  const twice = names.filter((name, index) => names.indexOf(name) < index)
  console.log(
    `\nthe first second\ncomposer usable after ${usableAt?.toFixed()} ms`,
    `\n${(bytes / 1024).toFixed()} KB and ${ROUND_TRIPS} round trips take ${minimumLoadMs.toFixed()} ms at least`,
    `\n${names.length} requests; asked for twice: ${twice.join(', ') || 'nothing'}`,
  )
  expect.soft(twice).toEqual([])
  expect
    .soft(Number(usableAt), 'time until the composer is usable, in ms')
    .toBeLessThan(1.5 * minimumLoadMs)
})
