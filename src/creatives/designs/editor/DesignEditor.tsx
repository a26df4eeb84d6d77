import { ArtworkPicker } from '../../assets/ArtworkPicker.tsx'
import { Section, Toolbar, useIsSmallScreen } from '../../../kit/ui/index.ts'
import { ResizableInspector } from '../../kit/ResizableInspector.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { DesignCanvas } from '../canvas/DesignCanvas.tsx'
import { CanvasScreenReaderAnnouncements } from '../canvas/CanvasScreenReaderAnnouncements.tsx'
import { CanvasTools } from '../canvas/CanvasTools.tsx'
import { PageStrip } from '../pages/PageStrip.tsx'
import { DesignPromptSuggestions } from '../tasks/DesignPromptSuggestions.tsx'
import { AddObjectButtons } from './AddObjectButtons.tsx'
import { ControlsTitle, DesignControls } from './DesignControls.tsx'
import { UndoRedoButtons } from './UndoRedoButtons.tsx'
import { DesignSearch } from './DesignSearch.tsx'
import './editor.css'

/** The canvas, with the tools above it, the list of pages below it and the controls beside it. */
export default function DesignEditor() {
  const { scope } = useStudio()
  const isSmall = useIsSmallScreen()
  return (
    <div className="qv-editor">
      <div className="qv-editor-strip">
        {!isSmall && <DesignPromptSuggestions />}
        <Toolbar className="qv-editor-tools">
          <CanvasTools />
          <AddObjectButtons />
          <UndoRedoButtons />
          {isSmall && (
            <Section title="Ask Quorvin to improve this design">
              <DesignPromptSuggestions />
            </Section>
          )}
        </Toolbar>
      </div>
      <DesignSearch />
      <CanvasScreenReaderAnnouncements />
      <ResizableInspector scope={scope} title={<ControlsTitle />}>
        <PageStrip>
          <DesignCanvas />
        </PageStrip>
        <DesignControls />
      </ResizableInspector>
      <ArtworkPicker />
    </div>
  )
}
