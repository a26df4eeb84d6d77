import { FIELDS } from './focus.ts'
import { getKeyboardHeight, MIN_KEYBOARD_HEIGHT, getHeightAboveKeyboard } from './viewport.ts'

/**
 * Time to wait for a second tap before scrolling. A double tap selects a word, so both taps have to
 * hit the same place.
 */
const DOUBLE_TAP_MS = 300

/**
 * Keeps the field that the user is typing in or has tapped last in view when the visible height
 * changes: `changeInView(heightBefore, () => …)`. If the user has scrolled the field out of view,
 * it only scrolls back when the keyboard opens.
 */
export function createFocusedFieldScroller(): (heightBefore: number, change: () => void) => void {
  let tappedElement: Element | null = null
  /**
   * Distance from the top of the tapped field's text to the tap, in pixels. It's used as the
   * position of the caret, which is unknown.
   */
  let tapOffset = 0
  let timer: ReturnType<typeof setTimeout>

  // Cancel the pending scroll when the user touches the screen again, so that the page doesn't move
  // during a tap.
  document.addEventListener('pointerdown', () => clearTimeout(timer))
  document.addEventListener('click', ({ target, clientY }) => {
    tappedElement = target as Element
    tapOffset = clientY - tappedElement.getBoundingClientRect().top + tappedElement.scrollTop
    // While a phone's keyboard is open, the "Save" button may cover part of the next field. After a
    // tap on the visible part, scroll the whole field into view before the user types.
    if (tappedElement.matches("[data-qv-low='typing'] :read-write"))
      timer = setTimeout(() => scrollElementIntoView(getEditedElement()), DOUBLE_TAP_MS)
  })
  window.visualViewport?.addEventListener('scroll', undoOnScreenKeyboardScroll)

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
    undoOnScreenKeyboardScroll()
  }
}

/**
 * If the keyboard would cover the focused field, iPhones scroll the whole page up, which hides the
 * header. Scroll back if the field is above the keyboard without that.
 */
function undoOnScreenKeyboardScroll() {
  if (!getKeyboardHeight() || !window.visualViewport?.offsetTop) return
  const end = getEditedElement()?.getBoundingClientRect().bottom ?? 0
  if (end <= getHeightAboveKeyboard()) window.scrollTo(0, 0)
}

/**
 * Returns the focused field. In a rich-text editor, returns the element that contains the caret
 * instead, such as a paragraph, because the whole text may be taller than the screen.
 */
function getEditedElement(): Element | null {
  const field = document.activeElement
  const part = document.getSelection()?.focusNode?.parentElement
  return part && field?.contains(part) ? part : field
}

const scrollElementIntoView = (element: Element | null | undefined) =>
  element?.scrollIntoView({ block: 'nearest' })

function isVisibleAbove(maxTop: number, part: Element | null | undefined): boolean {
  if (!part) return false
  const { top, bottom } = part.getBoundingClientRect()
  return bottom > 0 && top < maxTop
}
