import { createFocusedFieldScroller } from './createFocusedFieldScroller.ts'
import { isTextField } from './focus.ts'
import { keepScrollPositionsDuring, findScrollContainer } from './findScrollContainer.ts'
import { createAfterClickScheduler } from './clickTiming.ts'
import {
  TOUCH_QUERY,
  isPhoneLayout,
  getKeyboardHeight,
  getHeightAboveKeyboard,
} from './viewport.ts'

/** Below this height, headers and footers leave no room for the list or field between them. */
const MIN_HEIGHT = 320

/** If a phone in portrait mode has less visible height than this, its keyboard must be open. */
const MIN_TYPING_HEIGHT = 420

/**
 * Sets `--qv-keyboard` to the height that the keyboard covers, and `data-qv-low` if there is hardly
 * any height left: because of the keyboard, on a phone in landscape mode, or at a high browser
 * zoom. `data-qv-low` is "typing" if "Save" still fits next to the fields.
 */
export function adaptPageToViewportHeight(): void {
  const { documentElement: page } = document
  const afterClick = createAfterClickScheduler()
  const changeInView = createFocusedFieldScroller()
  let current: ViewportState = { height: window.innerHeight, keyboard: 0, low: null }
  const updateViewportStyles = () => {
    const previous = current
    current = measureViewport()
    const { keyboard, low } = current
    if (keyboard === previous.keyboard && low === previous.low) return
    changeInView(previous.height, () =>
      keepScrollPositionsDuring(() => {
        page.style.setProperty('--qv-keyboard', `${keyboard}px`)
        if (low === null) page.removeAttribute('data-qv-low')
        else page.setAttribute('data-qv-low', low)
      }),
    )
  }
  // If the user is tapping something, wait until the tap has ended. Otherwise, the layout could
  // shift, and the tap would hit another element.
  const updateViewportStylesAfterClick = () => afterClick(updateViewportStyles)
  updateViewportStyles()
  window.visualViewport?.addEventListener('resize', updateViewportStylesAfterClick)
  // If the focus moves from a search field to a field in a form, the keyboard stays open and no
  // `resize` event fires. The layout may still have to change, so also update on focus.
  document.addEventListener('focusin', ({ target }) => {
    if (current.low === null && isTextField(target as Element)) updateViewportStylesAfterClick()
  })
}

interface ViewportState {
  height: number
  keyboard: number
  low: '' | 'typing' | null
}

function measureViewport(): ViewportState {
  const height = getHeightAboveKeyboard()
  return { height, keyboard: getKeyboardHeight(), low: getLowHeightMode(height) }
}

function getLowHeightMode(height: number): ViewportState['low'] {
  if (height < MIN_HEIGHT) return ''
  const isSmall = height < MIN_TYPING_HEIGHT && window.innerWidth < 600
  if (!isSmall || !isPhoneLayout() || !window.matchMedia(TOUCH_QUERY).matches) return null
  // Ignore fields outside of scrolling content, such as the search field above a list or the
  // composer.
  const field = document.activeElement
  return isTextField(field) && findScrollContainer(field) ? 'typing' : null
}
