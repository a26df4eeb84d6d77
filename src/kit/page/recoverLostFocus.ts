import { CONTROLS, getControlsInside, createRecordControlFinder } from './findRecordControl.ts'
import { getAncestors, canHaveFocus, focusWithTemporaryTabIndex, getControlName } from './focus.ts'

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
  /** The element that had the focus last, and its ancestors. */
  let lastFocused: HTMLElement | null = null
  let lastAncestors: FocusedAncestor[] = []
  let findInMovedRecord: () => HTMLElement | undefined = () => undefined
  let findRemounted = findInMovedRecord
  /**
   * The element that got the focus because it has replaced the lost one, such as the next step. It
   * keeps the focus if more content changes, because the user may be reading there.
   */
  let replacement: HTMLElement | null = null
  /** Whether the element was disabled. It may be enabled again before the focus is checked. */
  let wasDisabled = false
  let frame = 0

  /** Wait two frames, because the code that has removed the element may move the focus itself. */
  function scheduleLostFocusRecovery() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(recoverFocusIfLost)
    })
  }
  function recoverFocusIfLost() {
    if (!lastFocused || !isFocusLostOrOnFallback()) return
    if (!lastFocused.isConnected) {
      // The record may have moved to another list.
      findInMovedRecord()?.focus()
      // The control may have been remounted at the same place.
      if (isFocusLostOrOnFallback()) findRemounted()?.focus({ preventScroll: true })
    }
    if (!isFocusLostOrOnFallback()) return
    // The control was removed or is still disabled, so focus its replacement or what is around it.
    if (!canHaveFocus(lastFocused)) moveFocusToFallback()
    // The control was disabled, but is enabled again.
    else if (wasDisabled) lastFocused.focus({ preventScroll: true })
    // The user has clicked an empty area, so the focus doesn't have to be restored.
    else if (!fallbackFocus) lastFocused = null
  }
  function moveFocusToFallback() {
    if (replacement && replacement === document.activeElement) return
    const replacementCandidates = lastAncestors.map(findReplacementFocusTarget)
    // From the closest ancestor outwards, try what is new in it, and then the ancestor itself.
    const candidates = lastAncestors.flatMap((ancestor, index) => [
      replacementCandidates[index],
      getAncestorIfFocusContainer(ancestor),
    ])
    const focusedElement = [...candidates, document.querySelector('main')].find(
      (candidate) => candidate && focusFallbackElement(candidate),
    )
    replacement = replacementCandidates.find((each) => each === focusedElement) ?? null
    if (lastFocused?.isConnected)
      for (const each of [lastFocused, ...getAncestors(lastFocused)])
        enabledObserver.observe(each, DISABLING_ATTRIBUTES)
  }

  const removalObserver = new MutationObserver(() => {
    if (lastFocused?.isConnected === false) scheduleLostFocusRecovery()
  })
  const enabledObserver = new MutationObserver(() => {
    if (!lastFocused || !canHaveFocus(lastFocused)) return
    enabledObserver.disconnect()
    if (isFocusLostOrOnFallback()) lastFocused.focus({ preventScroll: true })
  })

  function handleFocusIn({ target }: FocusEvent) {
    if (!(target instanceof HTMLElement) || target === fallbackFocus) return
    fallbackFocus = null
    replacement = null
    lastFocused = target
    lastAncestors = getAncestors(target).map((place) => ({
      place,
      parts: Array.from(place.children),
    }))
    findInMovedRecord = createRecordControlFinder(target)
    findRemounted = createRemountedControlFinder(target, lastAncestors)
    removalObserver.disconnect()
    enabledObserver.disconnect()
    for (const { place } of lastAncestors) removalObserver.observe(place, { childList: true })
  }

  function handleFocusOut({ target, relatedTarget }: FocusEvent) {
    if (relatedTarget) return
    wasDisabled = lastFocused !== null && target === lastFocused && !canHaveFocus(lastFocused)
    scheduleLostFocusRecovery()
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

/**
 * An ancestor of the focused element, with the children it had when the element received the focus.
 */
interface FocusedAncestor {
  place: HTMLElement
  parts: Element[]
}

/**
 * Returns whether an element was added by Chrome's page translation. Such elements don't count as
 * new content.
 */
const isBrowserTranslationElement = ({ nodeName }: Element) => nodeName === 'FONT'

/**
 * Returns the element to focus after the focused element was replaced: the new element, or the name
 * of a new panel. If the new element is a control, returns the element around it, because pressing
 * Enter again would click the control.
 */
function findReplacementFocusTarget({ place, parts }: FocusedAncestor): HTMLElement | null {
  if (place.matches(LISTS)) return null
  const addedElement = Array.from(place.children).find(
    (each) => !parts.includes(each) && !isBrowserTranslationElement(each),
  )
  if (!(addedElement instanceof HTMLElement)) return null
  if (addedElement.matches(CONTROLS)) return place
  const name =
    addedElement.matches(`.qv-panel, ${PANEL_VIEWS}`) &&
    addedElement.querySelector<HTMLElement>('.qv-tool-title h2, .qv-record-name')
  return name && canHaveFocus(name) ? name : addedElement
}

/**
 * Returns a function that finds a control again after it was remounted, for example when an answer
 * is complete. Links are recognized by their name and address, and buttons by their name and the
 * text around them. If several controls match, the one at the same position is returned.
 */
function createRemountedControlFinder(control: HTMLElement, ancestors: readonly FocusedAncestor[]) {
  // Read the name now, because it may change after the click, for example from "Copy" to "Copied".
  const name = control.matches('a, button') && getControlName(control)
  return (): HTMLElement | undefined => {
    const remaining = ancestors.find(({ place }) => place.isConnected)
    if (!remaining || !name) return undefined
    const context = getHrefOrSurroundingText(control)
    const hasSameNameAndContext = (each: HTMLElement) =>
      each === control ||
      (getControlName(each) === name && getHrefOrSurroundingText(each) === context)
    const addedElements = Array.from(remaining.place.children).filter(
      (each) => !remaining.parts.includes(each),
    )
    // The root node of a removed control is the outermost element that was removed with it.
    const removedRoot = control.getRootNode() as Element
    const removedMatches = getSelfOrControlsInside(removedRoot).filter(hasSameNameAndContext)
    const addedMatches = addedElements
      .flatMap(getSelfOrControlsInside)
      .filter(hasSameNameAndContext)
    return addedMatches[removedMatches.indexOf(control)]
  }
}

/** Returns the controls in an element, or the element itself if it is a control. */
const getSelfOrControlsInside = (part: Element): HTMLElement[] =>
  part instanceof HTMLElement && part.matches(CONTROLS) ? [part] : getControlsInside(part)

/** Returns what distinguishes controls with the same name: a link's address or nearby text. */
function getHrefOrSurroundingText(control: HTMLElement): string {
  if (control instanceof HTMLAnchorElement) return control.href
  const getTextLength = ({ textContent }: HTMLElement) => textContent.length
  const hasTextOutsideControls = (element: HTMLElement) =>
    getTextLength(element) >
    getControlsInside(element).reduce((sum, each) => sum + getTextLength(each), 0)
  return getAncestors(control).find(hasTextOutsideControls)?.textContent ?? ''
}

const getAncestorIfFocusContainer = ({ place }: FocusedAncestor) =>
  place.matches(FOCUS_CONTAINERS) ? place : null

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
