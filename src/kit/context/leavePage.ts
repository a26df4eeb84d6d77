import { emitAppEvent } from '../../lib/events.ts'
import { goToSignIn, isNativeApp, nativePlatform } from '../../lib/session.ts'
import { confirmAction } from '../page/browserDialogs.ts'

const QUESTION = 'Leave this page? Unsaved changes will be lost.'
const SIGNED_OUT = 'You’ve been signed out. Sign in again? Unsaved changes will be lost.'

/**
 * Maximum time between a click on a contact link and the `beforeunload` event that it causes. Some
 * browsers fire it with a delay.
 */
const UNLOAD_DELAY_MS = 500

/**
 * Whether the user has already agreed to leave the page with unsaved changes. The browser then
 * doesn't ask again.
 */
let hasAgreedToLeave = false

/**
 * Makes the browser ask before the page unloads while `isDirty()` is true. Call the returned
 * function to stop that.
 */
export function warnBeforeUnload(isDirty: () => boolean): () => void {
  const abortController = new AbortController()
  let contactLinkClickedAt = -Infinity

  const handleBeforeUnload = (event: BeforeUnloadEvent) => {
    const isPageStaying = performance.now() - contactLinkClickedAt < UNLOAD_DELAY_MS
    contactLinkClickedAt = -Infinity
    if (!hasAgreedToLeave && !isPageStaying && isDirty()) event.preventDefault()
  }
  // Remember clicks on `tel:`, `sms:` and `mailto:` links. They fire `beforeunload`, too, although
  // the page stays open, so the browser must not ask about unsaved changes.
  const handleClick = ({ target }: MouseEvent) => {
    const link = target instanceof Element ? target.closest('a') : null
    contactLinkClickedAt = /^(tel|sms|mailto):/.test(link?.href ?? '')
      ? performance.now()
      : -Infinity
  }
  window.addEventListener('beforeunload', handleBeforeUnload, { signal: abortController.signal })
  window.addEventListener('click', handleClick, { signal: abortController.signal, capture: true })
  return () => abortController.abort()
}

/**
 * Asks whether to discard unsaved changes, and returns false if the user wants to stay. Use it for
 * code that must run before the page unloads, such as logging out. The browser then doesn't ask
 * again.
 */
export function confirmLeavePage(confirmationText = QUESTION): boolean {
  hasAgreedToLeave = hasNoUnsavedInput() || confirmAction(confirmationText)
  return hasAgreedToLeave
}

/**
 * Returns whether the page has no unsaved input. Fires `beforeunload` as a test: if no listener
 * cancels it, nothing is unsaved.
 */
const hasNoUnsavedInput = () =>
  window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

/**
 * Asks about unsaved input before the app itself reloads the page. This is only necessary on iOS,
 * because the web view there never asks the user.
 */
export const confirmReloadOnIos = (): boolean => nativePlatform() !== 'ios' || confirmLeavePage()

/** Reloads the page. Asks first if there is unsaved input. */
export function confirmAndReloadPage(): void {
  if (confirmLeavePage()) location.reload()
}

/**
 * Handles an expired session. With unsaved input the page stays open: the user can sign in in
 * another tab and then save.
 */
export function handleExpiredSession(): void {
  if (hasNoUnsavedInput()) goToSignIn()
  else if (!isNativeApp()) emitAppEvent('quorvin:signed-out')
  // The phone app has no tabs, so the user can't sign in elsewhere and then save. Ask whether to
  // discard the input and sign in.
  else if (confirmLeavePage(SIGNED_OUT)) goToSignIn()
}

/**
 * Like `handleExpiredSession`, but does nothing if there is unsaved input. Use it when the user has
 * already been told that they are signed out.
 */
export function goToSignInIfNothingUnsaved(): void {
  if (hasNoUnsavedInput()) goToSignIn()
}
