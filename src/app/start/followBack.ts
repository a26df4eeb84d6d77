import { countLevels, goBack } from '../../kit/ui/index.ts'
import { isNativeShell } from '../../lib/session.ts'
import type { Step } from './steps.ts'

const NAME = 'qv-step'

/**
 * Makes the browser's Back button close one level of the app at a time. This needs a history entry
 * per level. Browsers skip entries that were added without a user gesture, so one is added on each
 * click, before it may open something. If there is one too many, Back continues automatically.
 */
export const followBack: Step = () => {
  if (isNativeShell()) return undefined
  const ending = new AbortController()
  const { signal } = ending
  /** Index of the current history entry. Entries from before a reload still exist. */
  let at = stepIn(history.state) ?? 0
  history.replaceState(marked(at), '')

  function prepare({ isTrusted, detail }: UIEvent) {
    // Safari loses some clicks, and the app dispatches them again. Those are untrusted, but count
    // as well.
    const isByHand = isTrusted || detail > 0
    if (isByHand && at <= countLevels()) history.pushState(marked(++at), '')
  }

  function move({ state }: PopStateEvent) {
    const from = at
    const step = stepIn(state)
    at = step ?? from + 1
    // A link to an anchor on this page has created the entry.
    if (step === undefined) history.replaceState(marked(at), '')
    if (at >= from) return
    if ((at > 0 && at >= countLevels()) || !goBack()) return history.back()
    // Move forward again if the user chose to keep unsaved input, or if more levels are open than
    // there are entries.
    setTimeout(() => {
      const missing = Math.min(from, countLevels()) - at
      if (missing > 0) history.go(missing)
    })
  }

  window.addEventListener('click', prepare, { signal, capture: true })
  window.addEventListener('keydown', (event) => event.key === 'Enter' && prepare(event), {
    signal,
    capture: true,
  })
  window.addEventListener('popstate', move, { signal })
  return () => ending.abort()
}

const marked = (step: number) => ({ ...(history.state as object | null), [NAME]: step })

function stepIn(state: unknown): number | undefined {
  const step = (state as Record<string, unknown> | null)?.[NAME]
  return typeof step === 'number' ? step : undefined
}
