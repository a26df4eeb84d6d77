import { flushSync } from 'react-dom'
import { frontSheet, openSheets } from './cover.ts'
import { isText } from './focus.ts'
import { pageLayers, type Layer } from './layers.ts'

/** Shows at once what still waits for others to leave; null when nothing does. */
type Come = (() => void) | null

let coming = (): Come => null

/** A level that nobody sees yet is one all the same: `goBack` leads out of it, too. */
export function tellComing(tell: () => Come): void {
  coming = tell
}

/**
 * Leads one level up: the way back in what is on top, else out of it. That is what would take Escape,
 * then the panel at the page's side, then what lies beside that panel, then the page in the
 * conversation's place. False when none is open.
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
  // A panel may have nothing to press yet: that is no reason to leave the app.
  else return front !== undefined
  return true
}

/**
 * As a finger does: a field that is saved once it is left has been left by then. It is done at once, so
 * that the next Back finds the level below. Whoever writes a message beside `place` goes on with it.
 */
function press(control: HTMLElement, place: Element | null | undefined) {
  const { activeElement } = document
  if (!isText(activeElement) || place?.contains(activeElement))
    flushSync(() => control.focus({ preventScroll: true }))
  control.click()
}

/**
 * About how many levels `goBack` would lead up. One that leads on to another may be hidden by it, and
 * one that takes Escape in a panel counts twice; it is 0 only if nothing is open.
 */
export const countLevels = (): number =>
  pageLayers().seen().length +
  openSheets().length +
  waysBackIn(document.body).length +
  (coming() ? 1 : 0)

/** Of a panel's levels, the one below stands further down. */
const waysBackIn = (container: Element | null | undefined): HTMLElement[] =>
  Array.from(container?.querySelectorAll('[data-qv-way-back]') ?? [])
    .map((mark) => mark.closest<HTMLElement>('button'))
    .filter((way) => way !== null)
    .filter((way) => !way.closest('[inert], [data-leaving]') && way.getClientRects().length > 0)
