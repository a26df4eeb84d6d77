import { cutText } from '../../lib/text.ts'

/** One form control that carries `data-panel-field`. */
export interface PanelField {
  label: string
  section: string
  /** Its place among all marked controls of the panel. */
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

/** A heading, button, tab or section by which the user finds the way. */
export interface NavigationEntry {
  label: string
  kind: string
  selected: boolean
  expanded: boolean
  disabled: boolean
}

/** A button that opens a menu of choices has the chosen one as its value. */
type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | HTMLButtonElement

const MAX_FIELDS = 120
const MAX_NAVIGATION = 100
const MAX_LABEL = 160
const WITHHELD = '[data-panel-private], [hidden], [aria-hidden="true"]'
/** The names in a table's cards repeat its headings, which are read. */
const NOT_TEXT =
  'input, textarea, select, option, script, style, pre, code, iframe, svg, [contenteditable], .qv-table-name'
const UNREAD_INPUTS = ['hidden', 'password', 'file']
const SCROLLED = ['auto', 'scroll', 'hidden', 'clip']

export function captureVisibleText(root: Element, limit = 6000) {
  const pieces: string[] = []
  const nodes = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  let used = 0
  while (nodes.nextNode()) {
    const text = nodes.currentNode.nodeValue?.trim()
    const parent = nodes.currentNode.parentElement
    if (!text || !parent || parent.closest(NOT_TEXT) || !isCapturable(parent)) continue
    pieces.push(cutText(text, limit - used))
    used += text.length + 1
    if (used >= limit) return { text: pieces.join('\n'), truncated: true }
  }
  return { text: pieces.join('\n'), truncated: false }
}

/** Those in view come first. */
export function capturePanelFields(root: Element) {
  const controls = root.querySelectorAll<Control>(
    ':is(input, textarea, select, button[value])[data-panel-field]',
  )
  const views: Views = new Map()
  const inTurn = Array.from(controls, (control, order) => ({
    control,
    order,
    inView: isElementInView(control, views),
  })).sort((one, other) => Number(other.inView) - Number(one.inView))
  const fields: PanelField[] = []
  for (const { control, order, inView } of inTurn) {
    if (fields.length === MAX_FIELDS) break
    if (isReadable(control)) fields.push(readField(control, order, inView))
  }
  return { fields, truncated: fields.length === MAX_FIELDS }
}

const isReadable = (control: Control) =>
  Boolean(control.dataset['panelField']) &&
  !UNREAD_INPUTS.includes(control.type) &&
  isCapturable(control)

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
    const isOn = (attribute: string) => element.getAttribute(attribute) === 'true'
    entries.push({
      label: cutText(label, MAX_LABEL),
      kind: element.localName,
      selected: isOn('aria-selected') || isOn('aria-pressed'),
      expanded: isOn('aria-expanded') || element.matches('details[open] summary'),
      disabled: element.matches('button') && isDisabled(element),
    })
    if (entries.length === MAX_NAVIGATION) break
  }
  return entries
}

/** A busy button, or one that still has the focus, only says that it is switched off. */
const isDisabled = (control: Element) => control.matches(':disabled, [aria-disabled="true"]')

/** Whether the user can see it and nothing marks it as private. */
function isCapturable(element: Element): boolean {
  if (element.closest(WITHHELD)) return false
  if (element.getClientRects().length === 0) return false
  if (getComputedStyle(element).visibility !== 'visible') return false
  return !isFoldedAway(element)
}

/** Inside a closed `details`, outside its summary. */
function isFoldedAway(element: Element | null): boolean {
  const closed = element?.closest('details:not([open])')
  if (!closed) return false
  const summary = closed.querySelector(':scope > summary')
  return !summary?.contains(element) || isFoldedAway(closed.parentElement)
}

/** The part of the window in which something can be seen, for each element that holds others. */
type Views = Map<Element, { top: number; bottom: number }>

/** Whether any part of it lies inside the window and inside all that scrolls or clips around it. */
export function isElementInView(element: Element, views: Views = new Map()): boolean {
  const { top, bottom } = viewIn(element.parentElement, views)
  const own = element.getBoundingClientRect()
  return own.bottom > top && own.top < bottom && own.right > 0 && own.left < window.innerWidth
}

/** `views` spares the neighbours of one element the same way up. */
function viewIn(holder: Element | null, views: Views): { top: number; bottom: number } {
  if (!holder) return { top: 0, bottom: window.innerHeight }
  const known = views.get(holder)
  if (known) return known
  let view = viewIn(holder.parentElement, views)
  if (SCROLLED.includes(getComputedStyle(holder).overflowY)) {
    const { top, bottom } = holder.getBoundingClientRect()
    view = { top: Math.max(view.top, top), bottom: Math.min(view.bottom, bottom) }
  }
  views.set(holder, view)
  return view
}

function readField(control: Control, order: number, inView: boolean): PanelField {
  const isSwitch = control.type === 'checkbox' || control.type === 'radio'
  const chosen =
    control instanceof HTMLSelectElement
      ? [...control.selectedOptions].map(({ text }) => text).join(', ')
      : control.localName === 'button'
        ? control.textContent
        : ''
  return {
    label: cutText(labelOf(control), MAX_LABEL),
    section: cutText(sectionOf(control), MAX_LABEL),
    display_order: order,
    in_view: inView,
    value: isSwitch ? (control as HTMLInputElement).checked : cutText(control.value, 1500),
    selected_label: cutText(chosen, 600),
    type: control.localName === 'button' ? 'select-one' : control.type,
    disabled: isDisabled(control),
    read_only: 'readOnly' in control && control.readOnly,
    value_truncated: !isSwitch && control.value.length > 1500,
    saved_state: 'not_verified',
  }
}

function labelOf(control: Control): string {
  const label = control.labels?.[0] ?? control.closest('label') ?? looseLabelBeside(control)
  return (
    (control.localName === 'button' ? control.title : control.getAttribute('aria-label')) ||
    (label && captureVisibleText(label, MAX_LABEL).text) ||
    control.dataset['panelField'] ||
    ''
  )
}

/** A label next to the control that belongs to no other. */
const looseLabelBeside = ({ parentElement }: Control) =>
  Array.from(parentElement?.querySelectorAll('label') ?? []).find(({ control }) => !control)

const sectionOf = (control: Control): string =>
  control.closest<HTMLElement>('[data-panel-section]')?.dataset['panelSection'] ?? ''
