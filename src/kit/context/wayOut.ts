import { createStore } from 'zustand/vanilla'
import type { TypedText } from './typedText.ts'

/** How far somebody's patience has to go: the wait is told, and then one may go without the answer. */
export type Waiting = 'told' | 'long' | null

const TOLD_AFTER_MS = 400
const LONG_AFTER_MS = 8000

/** Whatever follows from the same answer, such as `onSaved`, takes fewer turns. */
const TURNS = 20

export type WayOut = ReturnType<typeof createWayOut>

/**
 * The way out of a form that was pressed while it is being saved. It waits for the answer: when that
 * is good, it goes on, and else the user stays with the words. Each panel has one, the latest.
 */
export function createWayOut() {
  const store = createStore<{ waiting: Waiting }>(() => ({ waiting: null }))
  let way: { texts: readonly TypedText[]; go: () => void } | null = null
  let timers: ReturnType<typeof setTimeout>[] = []

  function forget() {
    timers.forEach(clearTimeout)
    way?.texts.forEach((text) => text.rest(false))
    way = null
    if (store.getState().waiting) store.setState({ waiting: null })
  }
  function goOn() {
    const { go } = way ?? {}
    forget()
    go?.()
  }

  return {
    store,
    forget,
    wait(texts: readonly TypedText[], go: () => void) {
      forget()
      way = { texts, go }
      // Typed into the form that is about to go, words for the next one would be lost.
      texts.forEach((text) => text.rest(true))
      timers = [
        setTimeout(() => store.setState({ waiting: 'told' }), TOLD_AFTER_MS),
        setTimeout(() => store.setState({ waiting: 'long' }), LONG_AFTER_MS),
      ]
    },
    /** The user rather goes now: should the save fail, an alert tells. */
    goNow() {
      way?.texts.forEach((text) => text.letGo(true))
      goOn()
    },
    /** A save has ended. */
    async hear(text: TypedText, hasWorked: boolean) {
      const current = way
      if (!current?.texts.includes(text)) return
      if (!hasWorked) return forget()
      for (let turn = 0; turn < TURNS; turn++) await Promise.resolve()
      if (way === current && !current.texts.some((each) => each.isAwaited())) goOn()
    },
  }
}
