import { getAddedChildren, type FocusedAncestor } from './createRemountedControlFinder.ts'
import { CONTROLS } from './findRecordControl.ts'
import { canHaveFocus, focusWithTemporaryTabIndex } from './focus.ts'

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

export const getFallbackFocus = () => fallbackFocus

/** Call this when the user has focused something else. */
export function clearFallbackFocus(): void {
  fallbackFocus = null
}

/**
 * Moves the focus after a control was removed or disabled. From its closest ancestor outwards,
 * tries to focus what is new in the ancestor, such as the next step, and then the ancestor itself.
 * Returns the replacement if it got the focus, because the focus then stays there even if more
 * content changes. Otherwise, returns null.
 */
export function focusReplacementOrContainer(
  ancestors: readonly FocusedAncestor[],
): HTMLElement | null {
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
  const isPanelOrView = addedElement.matches(`.qv-panel, ${PANEL_VIEWS}`)
  if (!isPanelOrView) return addedElement
  const title = addedElement.querySelector<HTMLElement>('.qv-tool-title h2, .qv-record-name')
  return title && canHaveFocus(title) ? title : addedElement
}

/**
 * Returns whether an element was added by Chrome's page translation. Such elements don't count as
 * new content.
 */
const isBrowserTranslationElement = ({ nodeName }: Element) => nodeName === 'FONT'

function focusFallbackElement(element: HTMLElement): boolean {
  if (!canHaveFocus(element)) return false
  fallbackFocus = element
  const isUnlabeledView = element.matches(PANEL_VIEWS) && !element.ariaLabel
  const labelElementId = isUnlabeledView ? getRecordTitleElementId(element) : null
  focusWithTemporaryTabIndex(element, labelElementId)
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
