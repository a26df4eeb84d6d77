import { frontSheet, openSheets } from './cover.ts'
import { pageLayers, type Layer } from './layers.ts'
import { findAgain } from './wayBack.ts'

/** Gives what shows at once what still waits for others to leave; null when nothing does. */
type Coming = () => (() => void) | null

let coming: Coming = () => null
let isPressing = false

/** A level that nobody sees yet is one all the same: `goBack` leads out of it, too. */
export function tellComing(tell: Coming): void {
  coming = tell
}

/**
 * Leads one level up: the way back in what is on top, else out of it. That is what would take Escape,
 * then the panel at the page's side, then what lies beside that panel, then the page in the
 * conversation's place. False when none is open.
 */
export function goBack(): boolean {
  const come = coming()
  come?.()
  // The last press has led on by then: this one begins there.
  if (come || isPressing) {
    setTimeout(goBack)
    return true
  }
  const front = frontSheet()
  const isBeside = ({ ground }: Layer) =>
    ground && front && !front.contains(ground) && !ground.contains(document.activeElement)
  const layer = pageLayers()
    .seen()
    .findLast((each) => !isBeside(each))
  const way = waysBackIn(layer ? (layer.ground ?? layer.element) : (front ?? document.body)).at(-1)
  const close = front?.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
  if (way) press(way)
  else if (layer) layer.onEscape()
  else if (close) press(close)
  else return false
  return true
}

/** As a finger does: a field that is saved once it is left has been left by then. */
function press(control: HTMLElement) {
  // What stands in for a panel that loads may give way to it just then.
  const find = findAgain(control)
  isPressing = true
  control.focus({ preventScroll: true })
  setTimeout(() => {
    isPressing = false
    find()?.click()
  })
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
