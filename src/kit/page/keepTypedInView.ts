import { FIELDS } from './focus.ts'
import { keyboardHeight, MIN_KEYBOARD, visibleHeight } from './viewport.ts'

/** The second tap, which selects a word, is for the same place. */
const DOUBLE_TAP_MS = 300

/**
 * For what follows a change of the visible height: `changeInView(heightBefore, () => …)` keeps the field in view that is
 * typed into, or was tapped last. Whoever has scrolled on isn't led back, except by a keyboard that opens.
 */
export function keepTypedInView(): (heightBefore: number, change: () => void) => void {
  let tapped: Element | null = null
  /** How far down in its text: nothing else tells where the caret of a text area is. */
  let tappedAt = 0
  let timer: ReturnType<typeof setTimeout>

  // What a finger lies on stays there.
  document.addEventListener('pointerdown', () => clearTimeout(timer))
  document.addEventListener('click', ({ target, clientY }) => {
    tapped = target as Element
    tappedAt = clientY - tapped.getBoundingClientRect().top + tapped.scrollTop
    // "Save" covers a part of the next field: whoever taps the rest sees all of it, before the first letter.
    if (tapped.matches("[data-qv-low='typing'] :read-write"))
      timer = setTimeout(() => show(typedInto()), DOUBLE_TAP_MS)
  })
  window.visualViewport?.addEventListener('scroll', pullBack)

  return (heightBefore, change) => {
    const lost = heightBefore - visibleHeight()
    const isOpening = lost >= MIN_KEYBOARD
    // Once the keyboard goes, the head comes back, and may cover what is ticked next: on iPhones that has no focus.
    const field = lost < 0 ? tapped?.closest(FIELDS) : typedInto()
    const stays = isOpening || isAbove(heightBefore, field)
    change()
    if (isOpening && field === tapped && field?.matches('textarea'))
      // It has become lower.
      field.scrollTop = Math.max(field.scrollTop, tappedAt - field.clientHeight / 2)
    if (stays) show(field)
    pullBack()
  }
}

/**
 * iPhones push the page up for a field that their keyboard would cover. Once that has found its place above the
 * keyboard, the header would be gone and nothing stand below.
 */
function pullBack() {
  if (!keyboardHeight() || !window.visualViewport?.offsetTop) return
  const end = typedInto()?.getBoundingClientRect().bottom ?? 0
  if (end <= visibleHeight()) window.scrollTo(0, 0)
}

/** The field; in a long text the part of it that has the caret. */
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
