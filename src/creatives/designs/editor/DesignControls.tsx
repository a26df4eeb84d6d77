import type { ComponentType } from 'react'
import { PanelTabs } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { ReusableComponents } from '../components/ReusableComponents.tsx'
import { ArrangePane } from '../inspector/ArrangePane.tsx'
import { SelectedObjectPane } from '../inspector/SelectedObjectPane.tsx'
import { CanvasSettingsPane } from '../pages/CanvasSettingsPane.tsx'
import { LayersPane } from '../pages/LayersPane.tsx'
import type { ControlPane, OpenDesign } from '../session/designState.ts'
import { OBJECT_KINDS, getLastSelectedObject, getCurrentPage } from '../session/objects.ts'
import '../controls.css'

const PANES: Record<ControlPane, ComponentType> = {
  Object: SelectedObjectPane,
  Arrange: ArrangePane,
  Canvas: CanvasSettingsPane,
  Layers: LayersPane,
}

const TABS = (Object.keys(PANES) as ControlPane[]).map((value) => ({ value, label: value }))

/** Returns the subtitle of the controls beside the canvas, such as "Canvas · 1080 × 1080 px". */
function describeSelectionOrCanvas(state: OpenDesign): string {
  const object = getLastSelectedObject(state)
  if (!object) {
    const { width, height } = getCurrentPage(state) ?? {}
    return `Canvas · ${width} × ${height} px`
  }
  const facts = [
    OBJECT_KINDS[object.type],
    object.locked && 'Protected',
    state.selected.length > 1 && `${state.selected.length} selected`,
  ]
  return facts.filter(Boolean).join(' · ')
}

/** Title of the collapsible section that contains the design controls. */
export const ControlsTitle = () => <>Design controls · {useOpenDesignState(({ pane }) => pane)}</>

/** The controls beside the canvas, for the selected object and the page. */
export function DesignControls() {
  const { design } = useStudio()
  const { pane, title, about } = useOpenDesignState((state) => ({
    pane: state.pane,
    title: getLastSelectedObject(state)?.name || getCurrentPage(state)?.title || 'Canvas',
    about: describeSelectionOrCanvas(state),
  }))
  const Pane = PANES[pane]
  return (
    <>
      <h3 className="qv-editor-heading" title={title}>
        {title}
      </h3>
      <p className="qv-editor-about">{about}</p>
      <PanelTabs
        label="Design settings"
        value={pane}
        onChange={design.showPane}
        options={TABS}
        opensOnArrowKeys
      />
      <Pane key={pane} />
      <ReusableComponents />
    </>
  )
}
