import { ArtworkPicker } from '../../assets/ArtworkPicker.tsx'
import { Toolbar } from '../../../kit/ui/index.ts'
import { ResizableInspector } from '../../kit/ResizableInspector.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { Canvas } from '../canvas/Canvas.tsx'
import { CanvasTools } from '../canvas/CanvasTools.tsx'
import { PageStrip } from '../pages/PageStrip.tsx'
import { AskAboutDesign } from '../tasks/AskAboutDesign.tsx'
import { AddObjects } from './AddObjects.tsx'
import { DesignControls } from './DesignControls.tsx'
import { EditHistory } from './EditHistory.tsx'
import { FindInDesign } from './FindInDesign.tsx'
import './editor.css'

/** The canvas with its tools above, its pages below and the controls beside it. */
export default function DesignEditor() {
  const { scope } = useStudio()
  return (
    <div className="qv-editor">
      <AskAboutDesign />
      <Toolbar className="qv-editor-tools">
        <CanvasTools />
        <AddObjects />
        <EditHistory />
      </Toolbar>
      <FindInDesign />
      <ResizableInspector scope={scope}>
        <PageStrip>
          <Canvas />
        </PageStrip>
        <DesignControls />
      </ResizableInspector>
      <ArtworkPicker />
    </div>
  )
}
