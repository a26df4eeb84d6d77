import {
  createRemountedControlFinder,
  getAddedChildren,
  type FocusedAncestor,
} from './createRemountedControlFinder.ts'
import { CONTROLS, createRecordControlFinder } from './findRecordControl.ts'
import { getAncestors, canHaveFocus, focusWithTemporaryTabIndex } from './focus.ts'

/** Elements that can take over the focus, such as lists, sections, dialogs and panels. */
const FOCUS_CONTAINERS = 'ul, ol, table, .qv-section-body, dialog, main, .qv-chips, [tabindex]'

/**
 * In these lists, a new element is another item and not a replacement for the removed one, so it
 * doesn't get the focus.
 */
const LISTS = 'ul, ol, tbody, .qv-chips'

/**
 * The content of a panel. If it gets the focus after a record has opened, it is labeled with the
 * record's name, so that screen readers don't read all of its text.
 */
const PANEL_VIEWS = '.qv-panel-body > :not([role])'

/** The element that has the focus only because a control was removed or disabled. */
let fallbackFocus: HTMLElement | null = null

/** Whether the focus can move without interrupting the user. */
export function isFocusLostOrOnFallback(): boolean {
  const { activeElement } = document
  return !activeElement || activeElement === document.body || activeElement === fallbackFocus
}

/**
 * If the focused element is removed or disabled, keyboard users would have to start again at the
 * top of the page. Instead, the focus moves to what has replaced the element, such as the next
 * step, or to the closest list, section, panel or dialog, and finally to `main`.
 */
export function recoverLostFocus(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  let lastFocus: LastFocus | null = null
  /** Whether the element was disabled. It may be enabled again before the focus is checked. */
  let wasDisabled = false
  /**
   * The element that got the focus because it has replaced the lost one, such as the next step. It
   * keeps the focus if more content changes, because the user may be reading there.
   */
  let replacement: HTMLElement | null = null
  let frame = 0

  const removalObserver = new MutationObserver(() => {
    if (lastFocus?.element.isConnected === false) scheduleLostFocusRecovery()
  })
  const enabledObserver = new MutationObserver(() => {
    if (!lastFocus || !canHaveFocus(lastFocus.element)) return
    enabledObserver.disconnect()
    if (isFocusLostOrOnFallback()) lastFocus.element.focus({ preventScroll: true })
  })

  function handleFocusIn({ target }: FocusEvent) {
    if (!(target instanceof HTMLElement) || target === fallbackFocus) return
    fallbackFocus = null
    replacement = null
    lastFocus = rememberFocusedElement(target)
    removalObserver.disconnect()
    enabledObserver.disconnect()
    for (const { ancestor } of lastFocus.ancestors)
      removalObserver.observe(ancestor, { childList: true })
  }

  function handleFocusOut({ target, relatedTarget }: FocusEvent) {
    if (relatedTarget) return
    wasDisabled = target === lastFocus?.element && !canHaveFocus(lastFocus.element)
    scheduleLostFocusRecovery()
  }

  /** Wait two frames, because the code that has removed the element may move the focus itself. */
  function scheduleLostFocusRecovery() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(recoverFocusIfLost)
    })
  }

  function recoverFocusIfLost() {
    if (!lastFocus || !isFocusLostOrOnFallback()) return
    const { element } = lastFocus
    if (!element.isConnected && focusControlElsewhere(lastFocus)) return
    // The control was removed or is still disabled, so focus its replacement or what is around it.
    if (!canHaveFocus(element)) moveFocusToFallback(lastFocus)
    // The control was disabled, but is enabled again.
    else if (wasDisabled) element.focus({ preventScroll: true })
    // The user has clicked an empty area, so the focus doesn't have to be restored.
    else if (!fallbackFocus) lastFocus = null
  }

  function moveFocusToFallback({ element, ancestors }: LastFocus) {
    if (replacement && replacement === document.activeElement) return
    replacement = focusReplacementOrContainer(ancestors)
    if (element.isConnected)
      for (const each of [element, ...getAncestors(element)])
        enabledObserver.observe(each, DISABLING_ATTRIBUTES)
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

/**
 * From the closest ancestor outwards, tries to focus what is new in it, and then the ancestor
 * itself. Returns the new element if it got the focus.
 */
function focusReplacementOrContainer(ancestors: readonly FocusedAncestor[]): HTMLElement | null {
  for (const focusedAncestor of ancestors) {
    const replacement = findReplacementFocusTarget(focusedAncestor)
    if (replacement && focusFallbackElement(replacement)) return replacement
    const { ancestor } = focusedAncestor
    if (ancestor.matches(FOCUS_CONTAINERS) && focusFallbackElement(ancestor)) return null
  }
  const main = document.querySelector('main')
  if (main) focusFallbackElement(main)
  return null
}

/**
 * Returns the element to focus after the focused element was replaced: the new element, or the name
 * of a new panel. If the new element is a control, returns the element around it, because pressing
 * Enter again would click the control.
 */
function findReplacementFocusTarget(focusedAncestor: FocusedAncestor): HTMLElement | null {
  const { ancestor } = focusedAncestor
  if (ancestor.matches(LISTS)) return null
  const addedElement = getAddedChildren(focusedAncestor).find(
    (each) => !isBrowserTranslationElement(each),
  )
  if (!(addedElement instanceof HTMLElement)) return null
  if (addedElement.matches(CONTROLS)) return ancestor
  const name =
    addedElement.matches(`.qv-panel, ${PANEL_VIEWS}`) &&
    addedElement.querySelector<HTMLElement>('.qv-tool-title h2, .qv-record-name')
  return name && canHaveFocus(name) ? name : addedElement
}

/**
 * Returns whether an element was added by Chrome's page translation. Such elements don't count as
 * new content.
 */
const isBrowserTranslationElement = ({ nodeName }: Element) => nodeName === 'FONT'

function focusFallbackElement(element: HTMLElement): boolean {
  if (!canHaveFocus(element)) return false
  fallbackFocus = element
  focusWithTemporaryTabIndex(
    element,
    element.matches(PANEL_VIEWS) && !element.ariaLabel ? getRecordTitleElementId(element) : null,
  )
  return document.activeElement === element
}

/**
 * Returns the id of the slide panel's title if it is the name of the open record. Returns null if
 * it is only the name of the panel.
 */
function getRecordTitleElementId(view: HTMLElement) {
  const id = view.closest('.qv-slide-panel')?.getAttribute('aria-labelledby')
  const title = id && document.getElementById(id)?.textContent
  return title === view.closest('.qv-panel')?.ariaLabel ? null : id
}
