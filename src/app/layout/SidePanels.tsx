import { useEffect } from 'react'
import { DeepResearchSidePanel, WorkbenchDrawer } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import {
  lazyPanel,
  getPageLayerStack,
  SidePanel,
  type SidePanelProps,
  PanelWorkspace,
} from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import type { SideLayout, SideTool } from './sideLayout.ts'

const ProjectContext = lazyPanel(() => import('../views/ProjectContext.tsx'))

interface SidePanelsProps {
  layout: SideLayout
  resizeHandlers: Pick<SidePanelProps, 'onResizeStart' | 'onResizeStep'>
}

/**
 * Tools at the right edge of the conversation. They stay mounted to keep their state while closed.
 */
export function SidePanels({ layout, resizeHandlers }: SidePanelsProps) {
  const { chat } = useApp()
  const { threadId, projectId, isWorkbenchOpen } = useStore(chat, (state) => ({
    threadId: state.view === 'chat' ? state.threadId : null,
    projectId: state.project?.project.id,
    isWorkbenchOpen: state.sidePanel === 'workbench',
  }))
  const isCovering = layout.open !== null && layout.isNarrow
  useEffect(() => {
    if (!isCovering) return undefined
    // The side panel can open automatically while a menu is open, and Escape has to close the menu
    // first. A new layer is placed below the layers inside its `element`, so `body` places this one
    // below all open menus.
    const element = document.body
    const ground = document.querySelector('main')
    return getPageLayerStack().add({
      element,
      container: ground,
      onEscape: () => chat.showSidePanel(null),
    })
  }, [isCovering, chat])
  const getSidePanelProps = (tool: SideTool): SidePanelProps => ({
    ...resizeHandlers,
    isOpen: layout.open === tool,
    width: layout.width,
    isNarrow: layout.isNarrow,
    onClose: () => chat.showSidePanel(null),
  })
  const context = getSidePanelProps('project_context')
  return (
    <>
      {threadId && !projectId && (
        <WorkbenchDrawer key={threadId} {...getSidePanelProps('workbench')} />
      )}
      {threadId && projectId && (
        <PanelWorkspace
          panel="project_context"
          isOpen={context.isOpen}
          selected={{ project_id: projectId }}
          className="qv-workspace-flow"
        >
          <SidePanel
            {...context}
            resizeLabel="Resize project context"
            className="qv-project-thread-panel"
          >
            <ProjectContext
              onClose={context.onClose}
              isWorkbenchOpen={isWorkbenchOpen}
              onToggleWorkbench={() =>
                chat.showSidePanel(isWorkbenchOpen ? 'project_context' : 'workbench')
              }
            />
          </SidePanel>
        </PanelWorkspace>
      )}
      <DeepResearchSidePanel {...getSidePanelProps('deep_research')} />
    </>
  )
}
