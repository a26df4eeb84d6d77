/*
 * Checks the shared font cache with stubbed network and browser font objects: failed files are
 * requested again, while simultaneous loads of one file share a request.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { pause } from '../../lib/pause.ts'
import { getLoadedFontCount, subscribeToFontLoads, loadCreativeFont } from './fonts.ts'

afterEach(() => vi.unstubAllGlobals())

test('a font is loaded once for all components, and again after an error', async () => {
  const added: string[] = []
  const fetch = vi.fn(async (url: string) => {
    // The bold file fails later than the regular one. The second attempt succeeds only if the
    // first call waits for both failures, since a file that is still pending would be reused.
    if (url.includes('bold')) await pause(5)
    return new Response('', { status: 503 })
  })
  vi.stubGlobal('fetch', fetch)
  vi.stubGlobal('document', {
    querySelector: () => null,
    fonts: { add: (face: { family: string }) => added.push(face.family) },
  })
  vi.stubGlobal(
    'FontFace',
    class {
      constructor(readonly family: string) {}
      load = async () => this
    },
  )
  const faces = [
    { url: '/fonts/lato.ttf', style: 'normal', weight: '400' },
    { url: '/fonts/lato-bold.ttf', style: 'normal', weight: '700' },
  ]
  const catalog = [
    { family: 'Lato', category: 'sans-serif', source: 'hosted', faces },
    { family: 'Arial', category: 'sans-serif', source: 'system', faces: [] },
  ]
  await expect(loadCreativeFont('Lato', catalog)).rejects.toThrow('Font could not be loaded.')
  fetch.mockImplementation(async () => new Response('letters'))
  const listener = vi.fn()
  const stop = subscribeToFontLoads(listener)
  const before = getLoadedFontCount()
  const loads = ['Lato', 'Lato', 'Arial', 'Comic'].map((name) => loadCreativeFont(name, catalog))
  await Promise.all(loads)
  stop()
  // Two failed requests and two successful ones make 4. The second Lato shares the first one's
  // loads, Arial has no files and Comic isn't in the catalog.
  expect([fetch.mock.calls.length, added, getLoadedFontCount() - before]).toEqual([
    4,
    ['Lato', 'Lato'],
    2,
  ])
  expect(listener).toHaveBeenCalledTimes(2)
})
