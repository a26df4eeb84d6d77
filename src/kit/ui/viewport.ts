import { useSyncExternalStore } from 'react'
import { keepPlaces } from './scroller.ts'

/**
 * A phone is small whichever way it is held, so the screen decides, not the window. A laptop with a
 * touch screen keeps the wide layout in a narrow window.
 */
export function isPhoneLayout(view: Window = window): boolean {
  const isCoarse = view.matchMedia('(any-pointer: coarse)').matches
  const shortSide = Math.min(view.screen.width, view.screen.height)
  return isCoarse && shortSide > 0 ? shortSide < 600 : view.innerWidth < 768
}

export const useIsPhone = (): boolean =>
  useSyncExternalStore(
    watchScreen,
    () => isPhoneLayout(window),
    () => false,
  )

/** Below this width side panels cover the conversation. */
export const useIsNarrowViewport = (): boolean =>
  useSyncExternalStore(
    watchScreen,
    () => window.innerWidth < 1024,
    () => false,
  )

/** Tablets, laptops and phones: what can wait folds away there, so that the work itself has room. */
export const useIsSmallScreen = (): boolean =>
  useSyncExternalStore(
    watchScreen,
    () => window.innerWidth < 1024 || window.innerHeight < 850,
    () => false,
  )

/** What the outermost element of a family of tools carries on phones: `data-qv-planning-phone`. */
export function usePhoneMark(family: string | undefined): Record<string, 'true'> {
  const phone = useIsPhone()
  return phone && family ? { [`data-qv-${family}-phone`]: 'true' } : {}
}

/** Marks the page while it has the phone's layout, for the style sheets: `[data-qv-phone] .qv-…`. */
export function followPhoneLayout(): void {
  const follow = () => document.documentElement.toggleAttribute('data-qv-phone', isPhoneLayout())
  follow()
  watchScreen(follow)
}

/** Smaller changes are the browser's own bars. */
const MIN_KEYBOARD = 100

/** With less, heads and footers leave no room for the list or the field between them. */
const MIN_HEIGHT = 320

/** What the phone's keyboard leaves of the window. */
export const visibleHeight = (): number => window.innerHeight - keyboardHeight()

/** iPhones lay it over the page instead of making that smaller. */
function keyboardHeight(): number {
  const view = window.visualViewport
  if (!view || view.scale > 1.01) return 0
  const covered = Math.round(window.innerHeight - view.height)
  return covered < MIN_KEYBOARD ? 0 : covered
}

/**
 * `--qv-keyboard` is the height of what the keyboard covers. `data-qv-low` marks a page that has hardly
 * any left, or never had: a phone that lies, or large letters by the browser's zoom.
 */
export function followHeight(): void {
  const { documentElement: page } = document
  let last = '0 false'
  const follow = () => {
    const keyboard = keyboardHeight()
    const isLow = visibleHeight() < MIN_HEIGHT
    const next = `${keyboard} ${isLow}`
    if (next === last) return
    last = next
    keepPlaces(() => {
      page.style.setProperty('--qv-keyboard', `${keyboard}px`)
      page.toggleAttribute('data-qv-low', isLow)
    })
    // What is typed into may lie in the part that has gone.
    if (keyboard || isLow) typedInto()?.scrollIntoView({ block: 'nearest' })
  }
  follow()
  window.visualViewport?.addEventListener('resize', follow)
}

/** The field; in a long text the part of it that has the caret. */
function typedInto(): Element | null {
  const field = document.activeElement
  const part = document.getSelection()?.focusNode?.parentElement
  return part && field?.contains(part) ? part : field
}

function watchScreen(onChange: () => void) {
  const pointer = window.matchMedia('(any-pointer: coarse)')
  pointer.addEventListener('change', onChange)
  window.addEventListener('resize', onChange)
  return () => {
    pointer.removeEventListener('change', onChange)
    window.removeEventListener('resize', onChange)
  }
}
