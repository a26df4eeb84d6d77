import { hasModifierKey } from '../../lib/keys.ts'
import { logIgnoredEvent } from './logIgnoredEvent.ts'

/**
 * When a user types to select an option, browsers add a key to the previous ones if it is pressed
 * within this time.
 */
const TYPE_AHEAD_MS = 1000

/**
 * Selects the option whose text the user types, such as "11". For digits, browsers would select the
 * next option that begins with one: 20 for "2", 10 for "11", and two minutes past the hour for
 * "00".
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
    // When browsers fill in a field, they send keys without a name, which the pattern ignores.
    typedText = /^.$/.test(key) && !hasModifierKey(event) ? previousText + key.toLowerCase() : ''
    if (!/^\d/.test(typedText) || !(select instanceof HTMLSelectElement)) return
    const options = [...select.options].filter(({ disabled }) => !disabled)
    const isNumber = options.some(({ text }) => text === typedText[0])
    // Also handle the rest of "11:00 PM", because the browser doesn't know about the second digit.
    if (!/^(\d)\1/.test(typedText) && !isNumber) return
    const matchingOption = options.find(({ text }) => text.toLowerCase().startsWith(typedText))
    // In a list of numbers, handle all digits here, even if no option matches. For "830", the
    // browser would only get the minutes, and take their first digit for an hour.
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
