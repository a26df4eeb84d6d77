import { createStore } from 'zustand/vanilla'
import type { TypedText } from './typedText.ts'

/** How far somebody's patience has to go: the wait is told, and then one may go without the answer. */
export type Waiting = 'told' | 'long' | null

const TOLD_AFTER_MS = 400
export const LONG_AFTER_MS = 8000

/** Whatever follows from the same answer, such as `onSaved`, takes fewer turns. */
const TURNS = 20

export type PendingLeave = ReturnType<typeof createPendingLeave>

/**
 * Somebody wants to leave a form while it is being saved. That waits for the answer: when it is good,
 * they leave, and else they stay with what is typed. Each panel has one, the latest.
 */
export function createPendingLeave() {
  const store = createStore<{ waiting: Waiting }>(() => ({ waiting: null }))
  let pending: { texts: readonly TypedText[]; go: () => void } | null = null
  let timers: ReturnType<typeof setTimeout>[] = []

  function cancel() {
    timers.forEach(clearTimeout)
    pending?.texts.forEach((text) => text.setInert(false))
    pending = null
    if (store.getState().waiting) store.setState({ waiting: null })
  }
  function goOn() {
    const { go } = pending ?? {}
    cancel()
    go?.()
  }

  return {
    store,
    cancel,
    isPending: () => pending !== null,
    wait(texts: readonly TypedText[], go: () => void) {
      cancel()
      pending = { texts, go }
      // Typed into the form that is about to go, words for the next one would be lost.
      texts.forEach((text) => text.setInert(true))
      timers = [
        setTimeout(() => store.setState({ waiting: 'told' }), TOLD_AFTER_MS),
        setTimeout(() => store.setState({ waiting: 'long' }), LONG_AFTER_MS),
      ]
    },
    /** The user rather goes now: should the save fail, an alert tells. */
    goNow() {
      pending?.texts.forEach((text) => text.setDetached(true))
      goOn()
    },
    /** A save has ended. */
    async saveEnded(text: TypedText, hasWorked: boolean) {
      const current = pending
      if (!current?.texts.includes(text)) return
      if (!hasWorked) return cancel()
      for (let turn = 0; turn < TURNS; turn++) await Promise.resolve()
      if (pending === current && !current.texts.some((each) => each.delaysLeaving())) goOn()
    },
  }
}
