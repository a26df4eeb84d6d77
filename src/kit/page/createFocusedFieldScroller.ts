import { FIELDS } from './focus.ts'
import { getKeyboardHeight, MIN_KEYBOARD_HEIGHT, getHeightAboveKeyboard } from './viewport.ts'

/**
 * Time to wait for a second tap before scrolling. A double tap selects a word, so both taps have to
 * hit the same place.
 */
const DOUBLE_TAP_MS = 300

/**
 * Keeps the field in view that the user is typing in or has tapped last, when the visible height
 * changes: `changeInView(heightBefore, () => …)`. If the user has scrolled away from it, only an
 * opening keyboard scrolls back.
 */
export function createFocusedFieldScroller(): (heightBefore: number, change: () => void) => void {
  let tappedElement: Element | null = null
  /** How far down in the text the tap was, because the caret's position is unknown. */
  let tapOffset = 0
  let timer: ReturnType<typeof setTimeout>

  // Don't scroll during a touch.
  document.addEventListener('pointerdown', () => clearTimeout(timer))
  document.addEventListener('click', ({ target, clientY }) => {
    tappedElement = target as Element
    tapOffset = clientY - tappedElement.getBoundingClientRect().top + tappedElement.scrollTop
    // "Save" may cover part of the next field. After a tap on the visible part, scroll the whole
    // field into view before the user types.
    if (tappedElement.matches("[data-qv-low='typing'] :read-write"))
      timer = setTimeout(() => scrollElementIntoView(getEditedElement()), DOUBLE_TAP_MS)
  })
  window.visualViewport?.addEventListener('scroll', undoPageScrollByKeyboard)

  return (heightBefore, change) => {
    const lostHeight = heightBefore - getHeightAboveKeyboard()
    const isOpening = lostHeight >= MIN_KEYBOARD_HEIGHT
    // When the keyboard closes, the header reappears and may cover a checkbox that was just tapped.
    // On iPhones, checkboxes don't get the focus, so use the last tap.
    const field = lostHeight < 0 ? tappedElement?.closest(FIELDS) : getEditedElement()
    const shouldStayInView = isOpening || isVisibleAbove(heightBefore, field)
    change()
    if (isOpening && field === tappedElement && field?.matches('textarea'))
      // The keyboard has made the field shorter, so scroll its text to the line that was tapped.
      field.scrollTop = Math.max(field.scrollTop, tapOffset - field.clientHeight / 2)
    if (shouldStayInView) scrollElementIntoView(field)
    undoPageScrollByKeyboard()
  }
}

/**
 * iPhones scroll the page up if the keyboard would cover a field. Once the field is above the
 * keyboard, the header would be hidden and the space below empty, so scroll back.
 */
function undoPageScrollByKeyboard() {
  if (!getKeyboardHeight() || !window.visualViewport?.offsetTop) return
  const end = getEditedElement()?.getBoundingClientRect().bottom ?? 0
  if (end <= getHeightAboveKeyboard()) window.scrollTo(0, 0)
}

/** Returns the focused field, or in a long text the part that contains the caret. */
function getEditedElement(): Element | null {
  const field = document.activeElement
  const part = document.getSelection()?.focusNode?.parentElement
  return part && field?.contains(part) ? part : field
}

const scrollElementIntoView = (part: Element | null | undefined) =>
  part?.scrollIntoView({ block: 'nearest' })

function isVisibleAbove(maxTop: number, part: Element | null | undefined): boolean {
  if (!part) return false
  const { top, bottom } = part.getBoundingClientRect()
  return bottom > 0 && top < maxTop
}
