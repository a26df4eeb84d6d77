import { localStore } from '../../../lib/storage.ts'

/** The width of the HTML preview's panel, as the user left it. */
export function readMockupPanelWidth(): number {
  const view = window.innerWidth
  const stored = Number(localStore.read('qv.mockupPanelWidth') ?? Number.NaN)
  if (!Number.isFinite(stored) || stored <= 0) return Math.round(view * 0.6)
  return Math.min(view, Math.max(300, stored))
}
