import { announce } from '../../lib/events.ts'
import { isCovered } from './cover.ts'
import { afterTyping } from './typing.ts'

/** The browser's own dialogs, which block the page until the user answers. */
export interface Asker {
  alert(text: string): void
  confirm(text: string): boolean
  /** Null if the user cancels. */
  prompt(text: string, initial: string): string | null
}

const webView: Asker = {
  alert: (text) => show(() => window.alert(text)),
  confirm: (text) => show(() => window.confirm(text)),
  prompt: (text, initial) => show(() => window.prompt(text, initial)),
}

/**
 * Firefox lets users block further dialogs of a tab. After that, it answers no immediately, and
 * users wouldn't know why nothing happens. Other browsers may answer as fast when they are
 * automated.
 */
function show<Answer>(ask: () => Answer): Answer {
  const askedAt = performance.now()
  const answer = ask()
  const isUnseen = performance.now() - askedAt < 1 && navigator.userAgent.includes('Firefox')
  if (isUnseen) announce('quorvin:questions-silenced')
  return answer
}

let asker = webView

/** Replaces the browser's dialogs until the returned function is called. */
export function replaceAsker(next: Asker): () => void {
  const before = asker
  asker = next
  return () => {
    asker = before
  }
}

export const alertUser = (text: string): void => asker.alert(text)
/** For the result of an earlier click, because the user may be typing elsewhere by then. */
export const alertAfterTyping = (text: string): void => afterTyping(() => alertUser(text))
export const confirmAction = (text: string): boolean => asker.confirm(text)
export const promptUser = (text: string, initial = ''): string | null => asker.prompt(text, initial)

/**
 * For a question that depends on a response from the service:
 *
 *     const confirmLater = createLateQuestion()
 *     const count = await countOldBills()
 *     if (!confirmLater(`Delete ${count} bills?`)) return
 *
 * If the user has closed the panel in the meantime, the question isn't shown and the answer is no.
 */
export function createLateQuestion(): (text: string) => boolean {
  const panel = document.activeElement?.closest('[data-qv-at-side]')
  const isThere = () => !panel || (panel.isConnected && !isCovered(panel))
  return (text) => isThere() && confirmAction(text)
}
