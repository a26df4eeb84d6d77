import { useEffect } from 'react'
import { PanelWorkspace } from '../../kit/context/index.ts'
import { pageLayers, type SidePanelProps } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import type { SideLayout, SideSlot } from './sideLayout.ts'
import { SLOTS } from './slots.ts'

interface SidePanelsProps {
  layout: SideLayout
  edge: Pick<SidePanelProps, 'onResizeStart' | 'onResizeStep'>
}

/** The tools that lie beside the messages. They stay mounted, so that each opens as it was left. */
export function SidePanels({ layout, edge }: SidePanelsProps) {
  const { chat } = useApp()
  const { threadId, projectId, isWorkbenchOpen } = useStore(chat, (state) => ({
    threadId: state.view === 'chat' ? state.threadId : null,
    projectId: state.project?.project.id,
    isWorkbenchOpen: state.sidePanel === 'workbench',
  }))
  const { workbench: Workbench, projectContext: ProjectContext, deepResearch: Research } = SLOTS
  const isCovering = layout.open !== null && layout.isNarrow
  useEffect(() => {
    if (!isCovering) return undefined
    // It may open by itself below a menu, which keeps the first turn: the page holds both.
    const element = document.body
    return pageLayers().add({ element, onEscape: () => chat.showSidePanel(null) })
  }, [isCovering, chat])
  const propsOf = (slot: SideSlot): SidePanelProps => ({
    ...edge,
    isOpen: layout.open === slot,
    width: layout.width,
    isNarrow: layout.isNarrow,
    onClose: () => chat.showSidePanel(null),
  })
  return (
    <>
      {Workbench && threadId && !projectId && (
        <Workbench key={threadId} {...propsOf('workbench')} />
      )}
      {ProjectContext && threadId && projectId && (
        <PanelWorkspace
          panel="project_context"
          isOpen={layout.open === 'projectContext'}
          selected={{ project_id: projectId }}
          className="qv-workspace-flow"
        >
          <ProjectContext
            {...propsOf('projectContext')}
            isWorkbenchOpen={isWorkbenchOpen}
            onToggleWorkbench={() =>
              chat.showSidePanel(isWorkbenchOpen ? 'project_context' : 'workbench')
            }
          />
        </PanelWorkspace>
      )}
      {Research && <Research {...propsOf('deepResearch')} />}
    </>
  )
}
