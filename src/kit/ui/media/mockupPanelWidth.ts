import { localStore } from '../../../lib/storage.ts'

/**
 * Returns the stored width of the panel with the HTML preview, in pixels. The default is 60 % of
 * the window.
 */
export function readMockupPanelWidth(): number {
  const view = window.innerWidth
  const stored = Number(localStore.read('qv.mockupPanelWidth') ?? Number.NaN)
  if (!Number.isFinite(stored) || stored <= 0) return Math.round(view * 0.6)
  return Math.min(view, Math.max(300, stored))
}
