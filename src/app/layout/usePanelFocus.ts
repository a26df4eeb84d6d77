import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'
import { pause } from '../../lib/pause.ts'
import { findAgain, isFocusFree, isPhoneLayout, isText, lastPressed } from '../../kit/ui/index.ts'

interface PanelFocus {
  isOpen: boolean
  isShown: boolean
  /** Increases to bring the panel to the front. */
  raised: number | undefined
  /** The panel can open automatically. It then doesn't take the focus from another panel. */
  comesByItself: boolean
}

type Find = () => Element | null | undefined

/**
 * Finds the element that had the focus before the user opened the first of several panels in a row.
 */
let outside: Find = () => null

/**
 * Focuses a panel when it opens, so that screen readers announce its name, unless the user is
 * typing elsewhere. When the panel closes, restores the focus.
 */
export function usePanelFocus(frame: RefObject<HTMLElement | null>, panel: PanelFocus): void {
  const { isOpen, isShown, raised, comesByItself } = panel
  // Weak references, because a removed element would otherwise keep its whole panel in memory.
  const opener = useRef<WeakRef<Element>>(null)
  /**
   * The element that had the focus when this panel closed. Used when the user comes back to a kept
   * panel.
   */
  const pressed = useRef<WeakRef<Element>>(null)
  useLayoutEffect(() => {
    const { activeElement } = document
    if (!isOpen || frame.current?.contains(activeElement)) return
    // Nothing may have the focus: the clicked element may have been removed to make room for the
    // panel, or may be covered by it.
    const before = !isFocusFree() && activeElement instanceof HTMLElement ? activeElement : null
    opener.current = before && new WeakRef(before)
    if (!isAtSide(activeElement)) outside = before ? findAgain(before) : lastPressed()
  }, [isOpen, frame])
  useEffect(() => {
    const { activeElement } = document
    if (!isShown || frame.current?.contains(activeElement)) return
    const isTyping = isText(activeElement) && !activeElement?.closest('[inert]')
    if (!isTyping && !(comesByItself && isAtSide(activeElement)))
      focusOnFirst([pressed.current?.deref(), frame.current])
  }, [isShown, raised, comesByItself, frame])
  useEffect(() => {
    const { activeElement } = document
    if (isOpen || !frame.current?.contains(activeElement)) return
    pressed.current = activeElement && new WeakRef(activeElement)
    const main = document.querySelector('main')
    // Focusing a text field would open the keyboard on phones.
    const before = [opener.current?.deref(), outside()].filter(
      (each) => !(isPhoneLayout() && isText(each)),
    )
    if (focusOnFirst([...before, main]) === main) void waitFor(outside, main)
  }, [isOpen, frame])
}

const isAtSide = (element: Element | null) => element?.closest('[data-qv-at-side]') != null

/** Focuses the first element that still exists and can have the focus, and returns it. */
const focusOnFirst = (places: readonly (Element | null | undefined)[]) =>
  places.find((place) => {
    if (place instanceof HTMLElement) place.focus({ preventScroll: true })
    return place && place !== document.body && place === document.activeElement
  })

/**
 * Waits for the element to reappear: the start page renders it again once the closed panel has left
 * room for it. Stops if the user moves the focus.
 */
async function waitFor(find: Find, meanwhile: Element | null): Promise<void> {
  for (let tries = 0; tries < 50; tries++) {
    await pause(100)
    if (document.activeElement !== meanwhile || focusOnFirst([find()])) return
  }
}
