import { hasModifierKey } from '../../lib/keys.ts'
import { logIgnoredEvent } from './logIgnoredEvent.ts'

/**
 * Users can type the text of an option to select it. Browsers combine the typed characters if the
 * next key is pressed within this time.
 */
const TYPE_AHEAD_MS = 1000

/**
 * Selects the option whose text starts with the digits that the user types, such as "11". Browsers
 * may select another option that starts with the same digit instead: 20 for "2", or 10 for "11".
 */
export function selectOptionsByTypedDigits(): () => void {
  const controller = new AbortController()
  let typedText = ''
  let lastKeyAt = 0
  const handleKeyDown = (event: KeyboardEvent) => {
    const { target: select, key, timeStamp } = event
    // Ignore Shift, because it belongs to the next key: to ":" and, on a French keyboard, to every
    // digit.
    if (key === 'Shift') return
    const previousText = timeStamp - lastKeyAt < TYPE_AHEAD_MS ? typedText : ''
    lastKeyAt = timeStamp
    // When browsers autofill a field, they fire `keydown` events without a `key`. The pattern
    // doesn't match those.
    typedText = /^.$/.test(key) && !hasModifierKey(event) ? previousText + key.toLowerCase() : ''
    if (!/^\d/.test(typedText) || !(select instanceof HTMLSelectElement)) return
    const options = [...select.options].filter(({ disabled }) => !disabled)
    const isNumber = options.some(({ text }) => text === typedText[0])
    // Browsers only fail in lists of numbers, and if the text begins with a repeated digit, such as
    // "11:00 PM". Also handle the rest of such a text here, because the browser hasn't received the
    // second digit.
    if (!/^(\d)\1/.test(typedText) && !isNumber) return
    const matchingOption = options.find(({ text }) => text.toLowerCase().startsWith(typedText))
    // If the options are numbers, ignore digits that match none of them. Otherwise, typing "830" in
    // a list of hours would first select 8, and then 3, because the browser doesn't know about the
    // "8".
    if (!matchingOption && !(isNumber && /\d/.test(key))) return
    event.preventDefault()
    logIgnoredEvent(
      event,
      selectOptionsByTypedDigits,
      'the typed digits select the option that starts with them',
    )
    if (!matchingOption || matchingOption.selected) return
    select.value = matchingOption.value
    select.dispatchEvent(new Event('change', { bubbles: true }))
  }
  window.addEventListener('keydown', handleKeyDown, { signal: controller.signal })
  return () => controller.abort()
}
