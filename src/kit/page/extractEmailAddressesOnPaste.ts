import { extractEmailAddresses } from '../../lib/text.ts'
import { logIgnoredEvent } from './logIgnoredEvent.ts'

const EMAIL_FIELDS = 'input[type="email"], input[inputmode="email"]'

/**
 * When text such as "Ann Lee <ann@example.com>" is pasted into an email field, inserts only the
 * address.
 */
export function extractEmailAddressesOnPaste(): () => void {
  const controller = new AbortController()
  const insertOnlyPastedEmailAddresses = (event: InputEvent) => {
    const { target, data } = event
    if (!(target instanceof HTMLInputElement) || !target.matches(EMAIL_FIELDS)) return
    const addresses = data?.includes('<') ? extractEmailAddresses(data) : []
    // If the field accepts only one address and the text contains several, it is unclear which was
    // meant, so insert the text unchanged.
    if (addresses.length === 0 || (addresses.length > 1 && target.type === 'email')) return
    event.preventDefault()
    logIgnoredEvent(
      event,
      extractEmailAddressesOnPaste,
      'only the email addresses of this text are inserted',
    )
    target.focus()
    // Insert the text with this command, because users couldn't undo any other change.
    document.execCommand('insertText', false, addresses.join(', '))
  }
  window.addEventListener('beforeinput', insertOnlyPastedEmailAddresses, {
    capture: true,
    signal: controller.signal,
  })
  return () => controller.abort()
}
