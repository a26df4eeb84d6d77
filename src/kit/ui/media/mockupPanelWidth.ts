import { localStore } from '../../../lib/storage.ts'

/** Returns the width of the panel with the HTML preview, as the user has left it. */
export function readMockupPanelWidth(): number {
  const view = window.innerWidth
  const stored = Number(localStore.read('qv.mockupPanelWidth') ?? Number.NaN)
  if (!Number.isFinite(stored) || stored <= 0) return Math.round(view * 0.6)
  return Math.min(view, Math.max(300, stored))
}
