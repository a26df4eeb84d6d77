import { shortenText } from '../../lib/text.ts'

/**
 * A form control as it is described to the assistant. Only controls with a `data-panel-field`
 * attribute are included.
 */
export interface PanelField {
  label: string
  section: string
  /** Index among all controls of the panel that have `data-panel-field`. */
  display_order: number
  in_view: boolean
  value: string | boolean
  selected_label: string
  type: string
  disabled: boolean
  read_only: boolean
  value_truncated: boolean
  saved_state: 'not_verified'
}

/**
 * A heading, button, tab or section of the panel. With these, the assistant can explain where to
 * click.
 */
export interface NavigationEntry {
  label: string
  kind: string
  selected: boolean
  expanded: boolean
  disabled: boolean
}

/**
 * A form control. Buttons only count if they open a menu of choices: their `value` is the selected
 * choice.
 */
type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | HTMLButtonElement

const MAX_FIELDS = 120
const MAX_NAVIGATION = 100
const MAX_LABEL = 160
const MAX_VALUE = 1500
const MAX_SELECTED_LABEL = 600
const PRIVATE_OR_HIDDEN = '[data-panel-private], [hidden], [aria-hidden="true"]'
/** Elements whose text isn't captured. `.qv-table-name` repeats the column heading in each cell. */
const NOT_TEXT =
  'input, textarea, select, option, script, style, pre, code, iframe, svg, [contenteditable], .qv-table-name'
const EXCLUDED_INPUTS = ['hidden', 'password', 'file']
const CLIPPING_OVERFLOWS = ['auto', 'scroll', 'hidden', 'clip']

export function captureVisibleText(root: Element, limit = 6000) {
  const pieces: string[] = []
  const nodes = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  let used = 0
  while (nodes.nextNode()) {
    const text = nodes.currentNode.nodeValue?.trim()
    const parent = nodes.currentNode.parentElement
    if (!text || !parent || parent.closest(NOT_TEXT) || !isCapturable(parent)) continue
    pieces.push(shortenText(text, limit - used))
    used += text.length + 1
    if (used >= limit) return { text: pieces.join('\n'), truncated: true }
  }
  return { text: pieces.join('\n'), truncated: false }
}

/**
 * Returns the panel's form fields for the assistant. The number of fields is limited, so those in
 * view are captured first.
 */
export function capturePanelFields(root: Element) {
  const controls = root.querySelectorAll<Control>(
    ':is(input, textarea, select, button[value])[data-panel-field]',
  )
  const ranges: VisibleRanges = new Map()
  const inViewFirst = Array.from(controls, (control, order) => ({
    control,
    order,
    inView: isElementInView(control, ranges),
  })).sort((one, other) => Number(other.inView) - Number(one.inView))
  const fields: PanelField[] = []
  for (const { control, order, inView } of inViewFirst) {
    if (fields.length === MAX_FIELDS) break
    if (shouldIncludeField(control)) fields.push(toPanelField(control, order, inView))
  }
  return { fields, truncated: fields.length === MAX_FIELDS }
}

const shouldIncludeField = (control: Control) =>
  Boolean(control.dataset['panelField']) &&
  !EXCLUDED_INPUTS.includes(control.type) &&
  isCapturable(control)

function toPanelField(control: Control, order: number, inView: boolean): PanelField {
  const isCheckable = control.type === 'checkbox' || control.type === 'radio'
  return {
    label: shortenText(getControlLabel(control), MAX_LABEL),
    section: shortenText(getSectionName(control), MAX_LABEL),
    display_order: order,
    in_view: inView,
    value: isCheckable
      ? (control as HTMLInputElement).checked
      : shortenText(control.value, MAX_VALUE),
    selected_label: shortenText(getSelectedLabel(control), MAX_SELECTED_LABEL),
    type: isChoiceButton(control) ? 'select-one' : control.type,
    disabled: isDisabled(control),
    read_only: 'readOnly' in control && control.readOnly,
    value_truncated: !isCheckable && control.value.length > MAX_VALUE,
    saved_state: 'not_verified',
  }
}

/** Whether the control is a button that opens a menu of choices, like a `<select>`. */
const isChoiceButton = (control: Control) => control.localName === 'button'

function getSelectedLabel(control: Control): string {
  if (control instanceof HTMLSelectElement)
    return [...control.selectedOptions].map(({ text }) => text).join(', ')
  return isChoiceButton(control) ? control.textContent : ''
}

function getControlLabel(control: Control): string {
  const label = control.labels?.[0] ?? control.closest('label') ?? findUnlinkedSiblingLabel(control)
  return (
    // The `aria-label` of a choice button also contains the selected choice.
    (isChoiceButton(control) ? control.title : control.getAttribute('aria-label')) ||
    (label && captureVisibleText(label, MAX_LABEL).text) ||
    control.dataset['panelField'] ||
    ''
  )
}

/** Returns a label next to the control, if that label isn't linked to any control. */
const findUnlinkedSiblingLabel = ({ parentElement }: Control) =>
  Array.from(parentElement?.querySelectorAll('label') ?? []).find(({ control }) => !control)

const getSectionName = (control: Control): string =>
  control.closest<HTMLElement>('[data-panel-section]')?.dataset['panelSection'] ?? ''

export function captureNavigation(root: Element): NavigationEntry[] {
  const entries: NavigationEntry[] = []
  const marks = 'h1, h2, h3, h4, button, summary, [role="tab"], [data-panel-section]'
  for (const element of root.querySelectorAll<HTMLElement>(marks)) {
    if (!isCapturable(element)) continue
    const label =
      element.dataset['panelSection'] ||
      element.getAttribute('aria-label') ||
      element.title ||
      captureVisibleText(element, MAX_LABEL).text
    if (!label) continue
    const isAttributeTrue = (attribute: string) => element.getAttribute(attribute) === 'true'
    entries.push({
      label: shortenText(label, MAX_LABEL),
      kind: element.localName,
      selected: isAttributeTrue('aria-selected') || isAttributeTrue('aria-pressed'),
      expanded: isAttributeTrue('aria-expanded') || element.matches('details[open] summary'),
      disabled: element.matches('button') && isDisabled(element),
    })
    if (entries.length === MAX_NAVIGATION) break
  }
  return entries
}

/**
 * Whether a control is disabled. Also checks `aria-disabled`, because buttons that are busy or were
 * disabled while focused have no `disabled` attribute.
 */
const isDisabled = (control: Element) => control.matches(':disabled, [aria-disabled="true"]')

/** Whether the element is visible and not marked as private. */
function isCapturable(element: Element): boolean {
  if (element.closest(PRIVATE_OR_HIDDEN)) return false
  if (element.getClientRects().length === 0) return false
  if (getComputedStyle(element).visibility !== 'visible') return false
  return !isInClosedDetails(element)
}

/** Whether the element is in the collapsed part of a `details` element. */
function isInClosedDetails(element: Element | null): boolean {
  const closed = element?.closest('details:not([open])')
  if (!closed) return false
  const summary = closed.querySelector(':scope > summary')
  return !summary?.contains(element) || isInClosedDetails(closed.parentElement)
}

/** For each container, the vertical range of the viewport in which its content is visible. */
type VisibleRanges = Map<Element, { top: number; bottom: number }>

/**
 * Whether any part of the element is visible in the viewport and in all containers that clip it.
 */
export function isElementInView(element: Element, ranges: VisibleRanges = new Map()): boolean {
  const { top, bottom } = getVisibleVerticalRange(element.parentElement, ranges)
  const box = element.getBoundingClientRect()
  return box.bottom > top && box.top < bottom && box.right > 0 && box.left < window.innerWidth
}

/**
 * Returns the vertical range in which the content of a container is visible. `ranges` caches the
 * results, because neighboring elements share their containers.
 */
function getVisibleVerticalRange(
  container: Element | null,
  ranges: VisibleRanges,
): { top: number; bottom: number } {
  if (!container) return { top: 0, bottom: window.innerHeight }
  const cachedRange = ranges.get(container)
  if (cachedRange) return cachedRange
  let view = getVisibleVerticalRange(container.parentElement, ranges)
  if (CLIPPING_OVERFLOWS.includes(getComputedStyle(container).overflowY)) {
    const { top, bottom } = container.getBoundingClientRect()
    view = { top: Math.max(view.top, top), bottom: Math.min(view.bottom, bottom) }
  }
  ranges.set(container, view)
  return view
}
