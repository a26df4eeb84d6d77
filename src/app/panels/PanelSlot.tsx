import type { PanelHost, RegisteredPanel } from '../../kit/panels/index.ts'
import { SlidePanel } from '../layout/SlidePanel.tsx'
import { usePanelWidths } from '../layout/usePanelWidths.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { PanelContent } from './PanelContent.tsx'

interface PanelSlotProps {
  panel: RegisteredPanel
  host: PanelHost
}

export function PanelSlot({ panel, host }: PanelSlotProps) {
  const { panels, layout } = useApp()
  const state = useStore(panels, (states) => states[panel.id])
  const widthKey = state?.widthKey ?? panel.id
  const width = usePanelWidths((widths) => widths.width(widthKey))
  if (!state) return null
  return (
    <SlidePanel
      panel={panel.id}
      isOpen={state.isOpen}
      width={width}
      onResizeStart={layout.startResize(widthKey)}
      onResizeStep={(change) => layout.resizeBy(widthKey, change)}
      {...(panel.selected && { selected: panel.selected(state.on) })}
    >
      <PanelContent panel={panel} host={host} state={state} />
    </SlidePanel>
  )
}
