import type { PanelHost } from '../../kit/panels/index.ts'
import { useApp } from '../state/useApp.ts'
import { PanelSlot } from './PanelSlot.tsx'

/** A place for every panel: drawn once, and from then on each follows its own panel alone. */
export function PanelSlots({ host }: { host: PanelHost }) {
  const { panels } = useApp()
  return panels.registered.map((panel) => <PanelSlot key={panel.id} panel={panel} host={host} />)
}
