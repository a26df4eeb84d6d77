import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'
import { pause } from '../../lib/pause.ts'
import {
  createFinderForReplacedControl,
  isFocusLostOrOnFallback,
  isPhoneLayout,
  isTextField,
  getFinderForLastClickedControl,
} from '../../kit/ui/index.ts'

interface PanelFocus {
  isOpen: boolean
  isShown: boolean
  /** The panel moves to the front each time this number increases. */
  raiseCount: number | undefined
  /**
   * Whether the panel can open without an action of the user. If so, it doesn't take the focus from
   * another panel.
   */
  opensAutomatically: boolean
}

type FindElement = () => Element | null | undefined

/**
 * Finds the element that had the focus before the first panel opened. Used when the last panel
 * closes and the button that opened it no longer exists, because it was in another panel.
 */
let findFocusOutsidePanels: FindElement = () => null

/**
 * Focuses a panel when it opens, so that screen readers announce its name, unless the user is
 * typing elsewhere. When the panel closes, restores the focus.
 */
export function usePanelFocus(frame: RefObject<HTMLElement | null>, panel: PanelFocus): void {
  const { isOpen, isShown, raiseCount, opensAutomatically } = panel
  // Weak references, because a removed element would otherwise keep its whole panel in memory.
  const opener = useRef<WeakRef<Element>>(null)
  /**
   * The element in this panel that had the focus when the panel closed. If the panel stays mounted,
   * the element is focused again when the panel reopens.
   */
  const lastFocused = useRef<WeakRef<Element>>(null)
  useLayoutEffect(() => {
    const { activeElement } = document
    if (!isOpen || frame.current?.contains(activeElement)) return
    // Remember the focused element, to focus it again when the panel closes. There is none if the
    // clicked button was removed to make room for the panel, or if the panel covers it.
    const focusedElement =
      !isFocusLostOrOnFallback() && activeElement instanceof HTMLElement ? activeElement : null
    opener.current = focusedElement && new WeakRef(focusedElement)
    if (!isInsidePanel(activeElement))
      findFocusOutsidePanels = focusedElement
        ? createFinderForReplacedControl(focusedElement)
        : getFinderForLastClickedControl()
  }, [isOpen, frame])
  useEffect(() => {
    const { activeElement } = document
    if (!isShown || frame.current?.contains(activeElement)) return
    const isTyping = isTextField(activeElement) && !activeElement?.closest('[inert]')
    if (!isTyping && !(opensAutomatically && isInsidePanel(activeElement)))
      focusFirstAvailable([lastFocused.current?.deref(), frame.current])
  }, [isShown, raiseCount, opensAutomatically, frame])
  useEffect(() => {
    const { activeElement } = document
    if (isOpen || !frame.current?.contains(activeElement)) return
    lastFocused.current = activeElement && new WeakRef(activeElement)
    const main = document.querySelector('main')
    // On phones, don't restore the focus to a text field, because that would open the keyboard.
    const candidates = [opener.current?.deref(), findFocusOutsidePanels()].filter(
      (each) => !(isPhoneLayout() && isTextField(each)),
    )
    if (focusFirstAvailable([...candidates, main]) === main)
      void focusElementWhenAvailable(findFocusOutsidePanels, main)
  }, [isOpen, frame])
}

const isInsidePanel = (element: Element | null) => element?.closest('[data-qv-at-side]') != null

/** Focuses the first element that still exists and can have the focus, and returns it. */
const focusFirstAvailable = (elements: readonly (Element | null | undefined)[]) =>
  elements.find((element) => {
    if (element instanceof HTMLElement) element.focus({ preventScroll: true })
    return element && element !== document.body && element === document.activeElement
  })

/**
 * Focuses an element as soon as it exists again: the start page renders some elements again only
 * when the panel has closed and there is room for them. Stops waiting if the user moves the focus.
 */
async function focusElementWhenAvailable(
  findElement: FindElement,
  currentFocus: Element | null,
): Promise<void> {
  for (let tries = 0; tries < 50; tries++) {
    await pause(100)
    if (document.activeElement !== currentFocus || focusFirstAvailable([findElement()])) return
  }
}
