import { useStore } from '../../kit/data/index.ts'
import { useIsNarrowViewport } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import { getSidePanelLayout, type SideLayout } from './sideLayout.ts'

/**
 * Returns the layout of the side panel next to the conversation. Both share the width of the
 * window, minus `spaceTakenByPanels` pixels.
 */
export function useSidePanelLayout(spaceTakenByPanels: number, sidePanelWidth: number): SideLayout {
  const { chat, layout } = useApp()
  const windowWidth = useStore(layout, ({ screen }) => screen.width)
  const isNarrowWindow = useIsNarrowViewport()
  const facts = useStore(chat, ({ view, threadId, project, sidePanel }) => ({
    view,
    hasThread: threadId !== null,
    hasProject: project !== null,
    sidePanel,
  }))
  return getSidePanelLayout({
    ...facts,
    isNarrowWindow,
    columnWidth: windowWidth - spaceTakenByPanels,
    width: sidePanelWidth,
  })
}
