import { useState } from 'react'
import { useApp } from '../state/useApp.ts'
import { createPanelHost } from './panelHost.ts'
import { PanelSlot } from './PanelSlot.tsx'

/** A place for every panel: drawn once, and from then on each follows its own panel alone. */
export function PanelSlots() {
  const app = useApp()
  const [host] = useState(() => createPanelHost(app))
  return app.panels.registered.map((panel) => (
    <PanelSlot key={panel.id} panel={panel} host={host} />
  ))
}
