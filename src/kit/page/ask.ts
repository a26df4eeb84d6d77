import { announce } from '../../lib/events.ts'
import { isCovered } from './cover.ts'
import { afterTyping } from './typing.ts'

/** The web view's own dialogs: all else stands still until the user has answered. */
export interface Asker {
  alert(text: string): void
  confirm(text: string): boolean
  /** Null when the user gives no answer. */
  prompt(text: string, initial: string): string | null
}

const webView: Asker = {
  alert: (text) => show(() => window.alert(text)),
  confirm: (text) => show(() => window.confirm(text)),
  prompt: (text, initial) => show(() => window.prompt(text, initial)),
}

/**
 * Firefox offers to show no more of a tab's questions. From then on it says no itself, at once: nobody
 * would know why nothing happens. Elsewhere whoever drives the browser may be as fast.
 */
function show<Answer>(ask: () => Answer): Answer {
  const askedAt = performance.now()
  const answer = ask()
  const isUnseen = performance.now() - askedAt < 1 && navigator.userAgent.includes('Firefox')
  if (isUnseen) announce('quorvin:questions-silenced')
  return answer
}

let asker = webView

/** Answers in the dialogs' place until the result is called. */
export function replaceAsker(next: Asker): () => void {
  const before = asker
  asker = next
  return () => {
    asker = before
  }
}

export const alertUser = (text: string): void => asker.alert(text)
/** For the end of something that was pressed before: by then the user may be typing elsewhere. */
export const alertAfterTyping = (text: string): void => afterTyping(() => alertUser(text))
export const confirmAction = (text: string): boolean => asker.confirm(text)
export const promptUser = (text: string, initial = ''): string | null => asker.prompt(text, initial)

/**
 * For a question that has to wait for an answer of the service:
 *
 *     const confirmLater = createLateQuestion()
 *     const count = await countOldBills()
 *     if (!confirmLater(`Delete ${count} bills?`)) return
 *
 * Whoever has closed the panel meanwhile would answer it unread. They aren't asked, and haven't said
 * yes.
 */
export function createLateQuestion(): (text: string) => boolean {
  const panel = document.activeElement?.closest('[data-qv-at-side]')
  const isThere = () => !panel || (panel.isConnected && !isCovered(panel))
  return (text) => isThere() && confirmAction(text)
}
