import { useStore } from '../../kit/data/index.ts'
import type { PanelHost, RegisteredPanel } from '../../kit/panels/index.ts'
import { ErrorBoundary } from '../../kit/ui/index.ts'
import { SlidePanel } from '../layout/SlidePanel.tsx'
import { useApp } from '../state/useApp.ts'
import { PanelContent } from './PanelContent.tsx'
import { PanelProblem } from './PanelPlaceholders.tsx'

/** Renders a slot for each panel. A slot only re-renders when its own panel changes. */
export function RegisteredPanels({ host }: { host: PanelHost }) {
  const { panels } = useApp()
  return panels.registered.map((panel) => <PanelSlot key={panel.id} panel={panel} host={host} />)
}

interface PanelSlotProps {
  panel: RegisteredPanel
  host: PanelHost
}

function PanelSlot({ panel, host }: PanelSlotProps) {
  const { panels } = useApp()
  const state = useStore(panels, (states) => states[panel.id])
  if (!state) return null
  return (
    <SlidePanel
      panel={panel.id}
      isOpen={state.isOpen}
      isKeptMounted={state.isKeptForBack || state.saveAfterClosing !== 'none'}
      widthKey={state.widthKey}
      raiseCount={state.raiseCount}
      {...(panel.getSelectedIds && { selected: panel.getSelectedIds(state.target) })}
    >
      <ErrorBoundary
        renderFallback={(retry) => (
          <PanelProblem
            title="Something went wrong in this panel"
            text="The rest of the app is not affected."
            onRetry={retry}
            onClose={() => host.close(panel.id)}
          />
        )}
      >
        <PanelContent panel={panel} host={host} state={state} />
      </ErrorBoundary>
    </SlidePanel>
  )
}
