import type { ComponentType } from 'react'
import { PanelTabs } from '../../../kit/ui/index.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { ReusableComponents } from '../components/ReusableComponents.tsx'
import { ArrangePane } from '../inspector/ArrangePane.tsx'
import { ObjectPane } from '../inspector/ObjectPane.tsx'
import { CanvasPane } from '../pages/CanvasPane.tsx'
import { LayersPane } from '../pages/LayersPane.tsx'
import type { ControlPane } from '../session/createDesignSession.ts'
import { selectedObject, shownPage } from '../session/objects.ts'

const PANES: Record<ControlPane, ComponentType> = {
  Object: ObjectPane,
  Arrange: ArrangePane,
  Canvas: CanvasPane,
  Layers: LayersPane,
}

const TABS = (Object.keys(PANES) as ControlPane[]).map((value) => ({ value, label: value }))

/** What can be set beside the canvas. */
export function DesignControls() {
  const { design } = useStudio()
  const { pane, title } = useDesign((open) => ({
    pane: open.pane,
    title: selectedObject(open)?.name ?? shownPage(open)?.title,
  }))
  const Pane = PANES[pane]
  return (
    <>
      <h4 title={title}>{title || 'Canvas'}</h4>
      <PanelTabs label="Design settings" value={pane} onChange={design.showPane} options={TABS} />
      <Pane key={pane} />
      <ReusableComponents />
    </>
  )
}
