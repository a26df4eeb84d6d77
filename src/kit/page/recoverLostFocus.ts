import {
  createRemountedControlFinder,
  type FocusedAncestor,
} from './createRemountedControlFinder.ts'
import {
  clearFallbackFocus,
  focusReplacementOrContainer,
  getFallbackFocus,
  isFocusLostOrOnFallback,
} from './fallbackFocus.ts'
import { createRecordControlFinder } from './findRecordControl.ts'
import { getAncestors, canHaveFocus } from './focus.ts'

/**
 * If the focused element is removed or disabled, keyboard users would have to start again at the
 * top of the page. Instead, the focus moves to what has replaced the element, such as the next
 * step, or to the closest list, section, panel or dialog, and finally to `main`.
 *
 * For example, a field has the focus when its form becomes inert, because the app waits for a save
 * before it opens another view:
 *
 * 1. The field loses the focus. The section or panel around it gets the focus.
 * 2. If the save fails, the form is enabled again, and the field gets the focus back. If it succeeds,
 *    the view that replaces the form gets the focus.
 */
export function recoverLostFocus(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  let lastFocus: LastFocus | null = null
  /** Whether the element has lost the focus because it was disabled. */
  let hasLostFocusByDisabling = false
  /**
   * The element that got the focus because it has replaced the lost one, such as the next step. It
   * keeps the focus if more content changes, because the user may be reading there.
   */
  let replacement: HTMLElement | null = null
  let frame = 0

  const removalObserver = new MutationObserver(handleRemoval)
  /** Only active after a disabled element has lost the focus. */
  const enabledObserver = new MutationObserver(returnFocusOnceEnabled)

  function handleFocusIn({ target }: FocusEvent) {
    if (!(target instanceof HTMLElement) || target === getFallbackFocus()) return
    clearFallbackFocus()
    replacement = null
    lastFocus = rememberFocusedElement(target)
    removalObserver.disconnect()
    enabledObserver.disconnect()
    for (const { ancestor } of lastFocus.ancestors)
      removalObserver.observe(ancestor, { childList: true })
  }

  function handleFocusOut({ target, relatedTarget }: FocusEvent) {
    if (relatedTarget) return
    hasLostFocusByDisabling = target === lastFocus?.element && !canHaveFocus(lastFocus.element)
    scheduleLostFocusRecovery()
  }

  function handleRemoval() {
    if (lastFocus?.element.isConnected === false) scheduleLostFocusRecovery()
  }

  /** Wait two frames, because the code that has removed the element may move the focus itself. */
  function scheduleLostFocusRecovery() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(recoverFocusIfLost)
    })
  }

  /**
   * Where the focus moves depends on the element that has lost it:
   *
   *     moved or remounted         the same control at its new place
   *     removed or disabled        what has replaced it, or a container around it
   *     disabled for a moment      the element itself
   *     still enabled              nowhere, because the user has clicked an empty area
   */
  function recoverFocusIfLost() {
    if (!lastFocus || !isFocusLostOrOnFallback()) return
    const { element } = lastFocus
    const isRemoved = !element.isConnected
    if (isRemoved && focusControlElsewhere(lastFocus)) return
    const isRemovedOrDisabled = !canHaveFocus(element)
    if (isRemovedOrDisabled) return moveFocusToFallback(lastFocus)
    if (hasLostFocusByDisabling) return element.focus({ preventScroll: true })
    if (!getFallbackFocus()) lastFocus = null
  }

  function moveFocusToFallback({ element, ancestors }: LastFocus) {
    if (replacement && replacement === document.activeElement) return
    replacement = focusReplacementOrContainer(ancestors)
    if (element.isConnected)
      for (const each of [element, ...getAncestors(element)])
        enabledObserver.observe(each, DISABLING_ATTRIBUTES)
  }

  function returnFocusOnceEnabled() {
    if (!lastFocus || !canHaveFocus(lastFocus.element)) return
    enabledObserver.disconnect()
    if (isFocusLostOrOnFallback()) lastFocus.element.focus({ preventScroll: true })
  }

  document.addEventListener('focusin', handleFocusIn, { signal })
  document.addEventListener('focusout', handleFocusOut, { signal })
  return () => {
    controller.abort()
    removalObserver.disconnect()
    enabledObserver.disconnect()
    cancelAnimationFrame(frame)
  }
}

const DISABLING_ATTRIBUTES = { attributeFilter: ['disabled', 'inert'] }

/** The element that had the focus last, and what is needed to find it again. */
type LastFocus = ReturnType<typeof rememberFocusedElement>

function rememberFocusedElement(element: HTMLElement) {
  const ancestors: readonly FocusedAncestor[] = getAncestors(element).map((ancestor) => ({
    ancestor,
    childrenBefore: [...ancestor.children],
  }))
  return {
    element,
    ancestors,
    findInMovedRecord: createRecordControlFinder(element),
    findRemounted: createRemountedControlFinder(element, ancestors),
  }
}

/**
 * Focuses a removed control again if its record has moved to another list, or if it was remounted
 * at the same place. Returns whether this has worked.
 */
function focusControlElsewhere({ findInMovedRecord, findRemounted }: LastFocus): boolean {
  findInMovedRecord()?.focus()
  if (isFocusLostOrOnFallback()) findRemounted()?.focus({ preventScroll: true })
  return !isFocusLostOrOnFallback()
}
