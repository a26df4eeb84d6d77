import { frontSheet } from '../kit/ui/layers/cover.ts'
import { pageLayers } from '../kit/ui/layers/layers.ts'
import { device } from './device/native.ts'
import { shell } from './state.ts'

/**
 * Android's Back: the way back in what is on top, else out of it. That is what would take Escape, then
 * the panel at the page's side, then the page in the conversation's place; behind them lies the home
 * screen.
 */
export function goBack(): void {
  if (!shell.isAppLoaded) return void device.lifecycle.leave()
  const layer = pageLayers().top()
  const front = frontSheet()
  const way = wayBackIn(layer ? (layer.ground ?? layer.element) : (front ?? document.body))
  const close = front?.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
  if (way) way.click()
  else if (layer) layer.onEscape()
  else if (close) close.click()
  else void device.lifecycle.leave()
}

/** Of a panel's levels, the one below stands further down. */
const wayBackIn = (container: Element | null | undefined): HTMLElement | null | undefined =>
  Array.from(container?.querySelectorAll('[data-qv-way-back]') ?? [])
    .map((mark) => mark.closest<HTMLElement>('button'))
    .findLast((way) => way && !way.closest('[inert]') && way.getClientRects().length > 0)
