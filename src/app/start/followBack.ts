import { countLevels, goBack } from '../../kit/ui/index.ts'
import { isNativeShell } from '../../lib/session.ts'
import type { Step } from './steps.ts'

const NAME = 'qv-step'

/**
 * The browser's Back leads up level by level, and out of the app once nothing is open. For that the
 * page has steps of its own in the browser's history, one for each level. They are made before the
 * press that may open one: browsers pass over those that come without a press, or long after it.
 * Where there is one too many, Back goes on by itself.
 */
export const followBack: Step = () => {
  if (isNativeShell()) return undefined
  const ending = new AbortController()
  const { signal } = ending
  /** The step that the browser stands on; those of an earlier load are still there. */
  let at = stepIn(history.state) ?? 0
  history.replaceState(marked(at), '')

  function prepare({ isTrusted, detail }: UIEvent) {
    // The app makes up for presses that Safari has lost: those are counted, too.
    const isByHand = isTrusted || detail > 0
    if (isByHand && at <= countLevels()) history.pushState(marked(++at), '')
  }

  function move({ state }: PopStateEvent) {
    const from = at
    const step = stepIn(state)
    at = step ?? from + 1
    // A link to another place of the page has made this one.
    if (step === undefined) history.replaceState(marked(at), '')
    if (at >= from) return
    if ((at > 0 && at >= countLevels()) || !goBack()) return history.back()
    // Whoever keeps what is typed there, or has more open than steps, needs the step once more.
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
