import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'
import { pause } from '../../lib/pause.ts'
import { findAgain, isFocusFree, isPhoneLayout, isText, lastPressed } from '../../kit/ui/index.ts'

interface PanelFocus {
  isOpen: boolean
  isShown: boolean
  /** Grows when it is to lie on top. */
  raised: number | undefined
  /** It may come by itself: then it calls nobody away from another panel. */
  comesByItself: boolean
}

type Find = () => Element | null | undefined

/** Where somebody was before they went into any panel: one often leads to the next. */
let outside: Find = () => null

/**
 * Whoever opens a panel goes on there and hears its name, unless they are typing elsewhere. When it
 * closes they are back at what they pressed.
 */
export function usePanelFocus(frame: RefObject<HTMLElement | null>, panel: PanelFocus): void {
  const { isOpen, isShown, raised, comesByItself } = panel
  // These outlive what they are about: an element that was let go would hold all of its closed panel.
  const opener = useRef<WeakRef<Element>>(null)
  /** Where the user was when a panel that is kept led on. */
  const pressed = useRef<WeakRef<Element>>(null)
  useLayoutEffect(() => {
    const { activeElement } = document
    if (!isOpen || frame.current?.contains(activeElement)) return
    // What makes room for the panel may be gone already, and what it covers loses the focus.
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
    // In a field, the focus would bring up a phone's keyboard.
    const before = [opener.current?.deref(), outside()].filter(
      (each) => !(isPhoneLayout() && isText(each)),
    )
    if (focusOnFirst([...before, main]) === main) void waitFor(outside, main)
  }, [isOpen, frame])
}

const isAtSide = (element: Element | null) => element?.closest('[data-qv-at-side]') != null

/** Of those that are still there, and can take it. */
const focusOnFirst = (places: readonly (Element | null | undefined)[]) =>
  places.find((place) => {
    if (place instanceof HTMLElement) place.focus({ preventScroll: true })
    return place && place !== document.body && place === document.activeElement
  })

/** The start page draws what has made room for the panel once there is room again. */
async function waitFor(find: Find, meanwhile: Element | null): Promise<void> {
  for (let tries = 0; tries < 50; tries++) {
    await pause(100)
    if (document.activeElement !== meanwhile || focusOnFirst([find()])) return
  }
}
