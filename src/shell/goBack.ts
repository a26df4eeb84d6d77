import { frontSheet } from '../kit/ui/layers/cover.ts'
import { pageLayers } from '../kit/ui/layers/layers.ts'
import { device } from './device/native.ts'
import { shell } from './state.ts'

/** Android's Back: what Escape would do, else a panel's own way back or out of it, else the home screen. */
export function goBack(): void {
  if (!shell.isAppLoaded) return void device.life.leave()
  if (pageLayers().escape()) return
  const way = frontSheet()?.querySelector<HTMLElement>(
    '.qv-tool-back, [data-qv-panel-control="close"]',
  )
  if (way) way.click()
  else void device.life.leave()
}
