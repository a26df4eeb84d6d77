import { usePanelAdapter, useTypedText } from '../context/index.ts'
import { confirmAction } from '../ui/index.ts'

interface GuardOptions {
  /** The app asks this question too, in place of the panel's own, before the panel goes. */
  leaving?: boolean
}

/**
 * Asks before typed text is dropped: `if (mayDiscard()) showList()`. A "yes" counts at once, so the
 * panel may close then without a further question. While there is text, news waits and the app asks
 * the panel's `leaveQuestion` before it goes.
 *
 * `dirty` is a function where the text stands in a store; it is read when somebody wants to leave. A
 * plain value is as old as the last drawing: what saves and closes in one go is better a `useForm`.
 */
export function useDirtyGuard(
  dirty: boolean | (() => boolean),
  question: string,
  { leaving = false }: GuardOptions = {},
): () => boolean {
  const isHeld = typeof dirty === 'function' ? dirty : () => dirty
  const text = useTypedText({ isHeld, question: leaving ? question : undefined })
  usePanelAdapter({
    get dirty() {
      return isHeld()
    },
  })
  return () => {
    if (!text.isHeld()) return true
    if (!confirmAction(question)) return false
    text.giveUp()
    return true
  }
}
