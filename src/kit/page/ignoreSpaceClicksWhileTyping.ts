import { hasModifierKey } from '../../lib/keys.ts'
import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { hasJustTyped, rememberTypingTime } from './typing.ts'

/** Elements that the space bar clicks. */
const CLICKED_BY_SPACE = 'button, summary, [type="checkbox"], [type="radio"], [role="button"]'
/** In menus and list boxes, letters search for an option, and the space bar selects it. */
const CHOICES = '[role="menu"], [role="listbox"]'

/**
 * If a text field disappears while the user is typing in it, ignores a space that is typed right
 * after that. For example, the user types "Oak Lane", but the form closes after "Oak", and a button
 * gets the focus. The space would click it.
 */
export function ignoreSpaceClicksWhileTyping(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  /** Whether the last key was part of a word, such as the "k" of "Oak". */
  let isInWord = false
  /** Whether the last key was a space that belongs to the word before it, not to the button. */
  let isStraySpace = false

  const handleKeyDown = (event: KeyboardEvent) => {
    const { key, target } = event
    // Ignore keys without a name, which Chrome sends when it fills in a field.
    if (!(target instanceof Element) || !key || key === 'Shift') return
    const isInMenu = target.closest(CHOICES) !== null
    const wouldClickButton = key === ' ' && !isInMenu && target.matches(CLICKED_BY_SPACE)
    isStraySpace = wouldClickButton && isInWord && hasJustTyped()
    if (isStraySpace) {
      event.preventDefault()
      logIgnoredEvent(
        event,
        ignoreSpaceClicksWhileTyping,
        'this space belongs to the word before it',
      )
    }
    const isTypedCharacter = key.length === 1 && !hasModifierKey(event) && !isInMenu
    // A stray space doesn't end the word, so that another one after it is ignored, too.
    isInWord = isTypedCharacter && (key !== ' ' || isStraySpace)
    if (isInWord) rememberTypingTime()
  }
  // Cancel `keyup` as well, because Firefox clicks the focused button only when the space key is
  // released.
  const preventStraySpaceClick = (event: KeyboardEvent) => {
    if (event.key === ' ' && isStraySpace) event.preventDefault()
  }
  const handlePointerDown = () => {
    isInWord = false
  }
  window.addEventListener('input', rememberTypingTime, captureOptions)
  window.addEventListener('keydown', handleKeyDown, captureOptions)
  window.addEventListener('keyup', preventStraySpaceClick, captureOptions)
  window.addEventListener('pointerdown', handlePointerDown, captureOptions)
  return () => controller.abort()
}
