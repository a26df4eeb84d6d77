import { isAnythingLoading } from '../../data/useLoad.ts'

/** Whoever wants to print waits no longer, whatever hangs. */
const PATIENCE_MS = 5000
const STEP_MS = 100

/** Waits until what a part of the page loads and draws is there. */
export async function whenShown(part: Element): Promise<void> {
  const latest = performance.now() + PATIENCE_MS
  do {
    // Out of view they would never load.
    for (const image of part.querySelectorAll('img')) image.loading = 'eager'
    await new Promise((over) => setTimeout(over, STEP_MS))
  } while (isUnderWay(part) && performance.now() < latest)
}

const isUnderWay = (part: Element) =>
  isAnythingLoading() ||
  part.querySelector('.qv-pdf-page:empty, .qv-list-end .qv-spinner') !== null ||
  [...part.querySelectorAll('img')].some((image) => !image.complete)
