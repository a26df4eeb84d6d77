import { flushSync } from 'react-dom'
import { frontSheet, openSheets } from './cover.ts'
import { isText } from './focus.ts'
import { pageLayers, type Layer } from './layers.ts'

/** Immediately shows a panel that is waiting for others to close. Null if there is none. */
type Come = (() => void) | null

let coming = (): Come => null

/**
 * Registers how to find a panel that isn't displayed yet, because `goBack` has to leave it as well.
 */
export function tellComing(tell: () => Come): void {
  coming = tell
}

/**
 * Goes back one level: clicks the back button of the top element, or closes the element if it has
 * none. The top element is the layer that would handle Escape, then the panel at the side of the
 * page, then what is next to that panel, then the page in place of the conversation. Returns false
 * if nothing is open.
 */
export function goBack(): boolean {
  const come = coming()
  if (come) flushSync(come)
  const front = frontSheet()
  const isBeside = ({ ground }: Layer) =>
    ground && front && !front.contains(ground) && !ground.contains(document.activeElement)
  const layer = pageLayers()
    .seen()
    .findLast((each) => !isBeside(each))
  const place = layer ? (layer.ground ?? layer.element) : (front ?? document.body)
  const way = waysBackIn(place).at(-1)
  const close = front?.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
  if (way) press(way, place)
  else if (layer) layer.onEscape()
  else if (close) press(close, front)
  // The panel may not have any buttons yet, but that is no reason to leave the app.
  else return front !== undefined
  return true
}

/**
 * Focuses the control before clicking it, like a tap, so that fields that save on blur are saved.
 * This is synchronous, because the next Back has to find the level below. If the user is writing a
 * message outside of `place`, it keeps the focus.
 */
function press(control: HTMLElement, place: Element | null | undefined) {
  const { activeElement } = document
  if (!isText(activeElement) || place?.contains(activeElement))
    flushSync(() => control.focus({ preventScroll: true }))
  control.click()
}

/**
 * Returns roughly how many levels `goBack` would leave. A level can be hidden by the next one, and
 * a layer in a panel can count twice. The result is only 0 if nothing is open.
 */
export const countLevels = (): number =>
  pageLayers().seen().length +
  openSheets().length +
  waysBackIn(document.body).length +
  (coming() ? 1 : 0)

/** If a panel shows several levels, the deepest one is the last in the document. */
const waysBackIn = (container: Element | null | undefined): HTMLElement[] =>
  Array.from(container?.querySelectorAll('[data-qv-way-back]') ?? [])
    .map((mark) => mark.closest<HTMLElement>('button'))
    .filter((way) => way !== null)
    .filter((way) => !way.closest('[inert], [data-leaving]') && way.getClientRects().length > 0)
