import { addressesIn } from '../../lib/text.ts'

const ADDRESSES = 'input[type="email"], input[inputmode="email"]'

/** Mail programs copy "Ann Lee <ann@example.com>": a field for addresses takes them without the names. */
export function pasteAddresses(): () => void {
  const controller = new AbortController()
  const insert = (event: InputEvent) => {
    const { target, data } = event
    if (!(target instanceof HTMLInputElement) || !target.matches(ADDRESSES)) return
    const addresses = data?.includes('<') ? addressesIn(data) : []
    // Where the browser takes one alone, nobody knows which was meant.
    if (addresses.length === 0 || (addresses.length > 1 && target.type === 'email')) return
    event.preventDefault()
    target.focus()
    // No other way lets the user undo it.
    document.execCommand('insertText', false, addresses.join(', '))
  }
  window.addEventListener('beforeinput', insert, { capture: true, signal: controller.signal })
  return () => controller.abort()
}
