import { frontSheet } from '../kit/ui/layers/cover.ts'
import { pageLayers } from '../kit/ui/layers/layers.ts'
import { device } from './device/native.ts'
import { shell } from './state.ts'

/**
 * Android's Back: what Escape would do, else the way back or out of what is on top at the page's side,
 * else that of the page in the conversation's place, else the home screen.
 */
export function goBack(): void {
  if (!shell.isAppLoaded) return void device.life.leave()
  if (pageLayers().escape()) return
  const way =
    frontSheet()?.querySelector<HTMLElement>('.qv-tool-back, [data-qv-panel-control="close"]') ??
    document.querySelector<HTMLElement>('.qv-place-back')
  if (way) way.click()
  else void device.life.leave()
}
