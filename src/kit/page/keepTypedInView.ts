import { FIELDS } from './focus.ts'
import { keyboardHeight, MIN_KEYBOARD, visibleHeight } from './viewport.ts'

/** Wait for a possible second tap, which selects a word and has to hit the same place. */
const DOUBLE_TAP_MS = 300

/**
 * Keeps the field in view that the user is typing in or has tapped last, when the visible height
 * changes: `changeInView(heightBefore, () => …)`. If the user has scrolled away from it, only an
 * opening keyboard scrolls back.
 */
export function keepTypedInView(): (heightBefore: number, change: () => void) => void {
  let tapped: Element | null = null
  /** How far down in the text the tap was, because the caret's position is unknown. */
  let tappedAt = 0
  let timer: ReturnType<typeof setTimeout>

  // Nothing may move under a finger.
  document.addEventListener('pointerdown', () => clearTimeout(timer))
  document.addEventListener('click', ({ target, clientY }) => {
    tapped = target as Element
    tappedAt = clientY - tapped.getBoundingClientRect().top + tapped.scrollTop
    // "Save" may cover part of the next field. After a tap on the visible part, scroll the whole
    // field into view before the user types.
    if (tapped.matches("[data-qv-low='typing'] :read-write"))
      timer = setTimeout(() => show(typedInto()), DOUBLE_TAP_MS)
  })
  window.visualViewport?.addEventListener('scroll', pullBack)

  return (heightBefore, change) => {
    const lost = heightBefore - visibleHeight()
    const isOpening = lost >= MIN_KEYBOARD
    // When the keyboard closes, the header reappears and may cover a checkbox that was just tapped.
    // On iPhones, checkboxes don't get the focus, so use the last tap.
    const field = lost < 0 ? tapped?.closest(FIELDS) : typedInto()
    const stays = isOpening || isAbove(heightBefore, field)
    change()
    if (isOpening && field === tapped && field?.matches('textarea'))
      // The field has become lower.
      field.scrollTop = Math.max(field.scrollTop, tappedAt - field.clientHeight / 2)
    if (stays) show(field)
    pullBack()
  }
}

/**
 * iPhones scroll the page up if the keyboard would cover a field. Once the field is above the
 * keyboard, the header would be hidden and the space below empty, so scroll back.
 */
function pullBack() {
  if (!keyboardHeight() || !window.visualViewport?.offsetTop) return
  const end = typedInto()?.getBoundingClientRect().bottom ?? 0
  if (end <= visibleHeight()) window.scrollTo(0, 0)
}

/** Returns the focused field, or in a long text the part that contains the caret. */
function typedInto(): Element | null {
  const field = document.activeElement
  const part = document.getSelection()?.focusNode?.parentElement
  return part && field?.contains(part) ? part : field
}

const show = (part: Element | null | undefined) => part?.scrollIntoView({ block: 'nearest' })

function isAbove(end: number, part: Element | null | undefined): boolean {
  if (!part) return false
  const { top, bottom } = part.getBoundingClientRect()
  return bottom > 0 && top < end
}
