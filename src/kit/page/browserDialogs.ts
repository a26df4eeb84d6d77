import { emitAppEvent } from '../../lib/events.ts'
import { runAfterTyping } from './typing.ts'

/** The browser's own dialogs, which block the page until the user answers. */
export interface BrowserDialogs {
  alert(text: string): void
  confirm(text: string): boolean
  /** Returns the entered text, or null if the user cancels. */
  prompt(text: string, initial: string): string | null
}

const windowDialogs: BrowserDialogs = {
  alert: (text) => openDialogAndReportBlocking(() => window.alert(text)),
  confirm: (text) => openDialogAndReportBlocking(() => window.confirm(text)),
  prompt: (text, initial) => openDialogAndReportBlocking(() => window.prompt(text, initial)),
}

/**
 * Firefox lets users block further dialogs of a tab, and then answers each one with "no"
 * immediately. This reports it, because users wouldn't know why nothing happens. Other browsers may
 * answer just as fast in automated tests, so they don't count.
 */
function openDialogAndReportBlocking<Answer>(openDialog: () => Answer): Answer {
  const askedAt = performance.now()
  const answer = openDialog()
  const wasBlocked = performance.now() - askedAt < 1 && navigator.userAgent.includes('Firefox')
  if (wasBlocked) emitAppEvent('quorvin:questions-silenced')
  return answer
}

let dialogs = windowDialogs

/** Replaces the browser's dialogs until the returned function is called. */
export function replaceBrowserDialogs(newDialogs: BrowserDialogs): () => void {
  const previous = dialogs
  dialogs = newDialogs
  return () => {
    dialogs = previous
  }
}

export const alertUser = (text: string): void => dialogs.alert(text)
/**
 * Shows an alert, but waits until the user isn't typing. Use it for results that arrive some time
 * after the user's click.
 */
export const alertAfterTyping = (text: string): void => runAfterTyping(() => alertUser(text))
export const confirmAction = (text: string): boolean => dialogs.confirm(text)
export const promptUser = (text: string, initial = ''): string | null =>
  dialogs.prompt(text, initial)
