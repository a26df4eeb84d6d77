import { isAnythingLoading } from '../../data/useLoad.ts'

/** After this time, printing starts even if something is still loading. */
const MAX_WAIT_MS = 5000
const STEP_MS = 100

/**
 * Waits until all images and other content in an element have loaded, so that they can be printed.
 */
export async function waitUntilContentLoaded(part: Element): Promise<void> {
  const latest = performance.now() + MAX_WAIT_MS
  do {
    // Load lazy images now, because those that are out of view would never load.
    for (const image of part.querySelectorAll('img')) image.loading = 'eager'
    await new Promise((over) => setTimeout(over, STEP_MS))
  } while (isLoading(part) && performance.now() < latest)
}

const isLoading = (part: Element) =>
  isAnythingLoading() ||
  part.querySelector('.qv-pdf-page:empty, .qv-list-end .qv-spinner') !== null ||
  [...part.querySelectorAll('img')].some((image) => !image.complete)
