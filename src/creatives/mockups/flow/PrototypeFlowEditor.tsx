import { useEffect, useRef, useState } from 'react'
import { InteractivePreview } from '../../../files/index.ts'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { Button, HintText, ActionError, SegmentedControlField } from '../../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi } from '../../api.ts'
import { changeDocument } from '../../designs/session/changeDocument.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import {
  findSelectedScreen,
  FLOW_HINT,
  getDefaultPrototypeFlow,
  type LastSelection,
} from './flow.ts'
import { LinkedMockupFileSection } from './LinkedMockupFileSection.tsx'
import { ScreenFlowEditor } from './ScreenFlowEditor.tsx'
import '../mockups.css'

const GUIDANCE =
  'Screens and states map desktop, tablet and mobile artboards; links join objects to target screens. Save the design before preview or export. creative_update with action prototype replaces the whole configuration at once. creative_export with format prototype or handoff makes exact exports of saved revisions. HTML mockups stay separate Files sources, edited through file_edit; scene changes do not rewrite linked HTML. Components insert independent snapshots. Preview interactions are simulations, never live actions.'

const MAX_PAGE_LENGTH = 2_000_000

const download = createHttpClient(getDefaultErrorMessageOptions('That HTML mockup is unavailable.'))

interface PreviewPage {
  /**
   * The design's document from which the preview was made. The preview is hidden when the document
   * changes.
   */
  sourceDocument: unknown
  source: string
  fileId: number | null
}

/**
 * Lets the user turn a design into a clickable mockup without generating one: by linking its pages
 * as screens, or by adding an HTML page from My Files. All changes are saved with the design.
 */
export function PrototypeFlowEditor() {
  const { design, busy, threadId } = useStudio()
  const { document, saved, dirty } = useOpenDesignState((state) => ({
    document: state.document,
    saved: state.saved,
    dirty: state.dirty,
  }))
  const [mode, setMode] = useState<'flow' | 'html'>(
    document?.mockup_file_id && !document.prototype ? 'html' : 'flow',
  )
  const [lastSelection, setLastSelection] = useState<LastSelection>({})
  const [preview, setPreview] = useState<PreviewPage | null>(null)
  const action = useActionRunner()
  const visiblePreview = preview?.sourceDocument === document ? preview : null
  const container = useRef<HTMLDivElement>(null)
  // Scroll to a new preview, because it is below all steps.
  useEffect(() => {
    if (preview)
      container.current?.scrollIntoView({ behavior: getScrollBehavior(), block: 'nearest' })
  }, [preview])
  const flow = document?.prototype
  const selectedScreen = flow ? findSelectedScreen(flow, lastSelection) : null
  const editorView = mode === 'flow' ? 'Prototype screen flow' : 'Linked HTML mockup'
  usePanelAdapter({
    view: visiblePreview ? 'Prototype preview' : editorView,
    selected: {
      design_id: saved?.id,
      revision: saved?.revision,
      screen_id: selectedScreen?.screen.id,
      page: selectedScreen?.pageIndex,
      file_id: mode === 'html' ? document?.mockup_file_id : null,
    },
    draft: {
      prototype: JSON.stringify(flow ?? {}),
      mockup_file_id: document?.mockup_file_id,
    },
    dirty,
    loading: busy || action.busy,
    guidance: GUIDANCE,
  })
  if (!document) return null

  const runSavedPrototype = () =>
    void action.run('preview', async () => {
      if (!saved || dirty) return
      const { source } = await creativesApi(
        `${path`designs/${saved.id}/prototype`}?revision=${saved.revision}`,
        null,
        { read: object({ source: text }) },
      )
      setPreview({ sourceDocument: document, source, fileId: null })
    })
  const openLinkedMockup = (fileId: number) =>
    void action.run('preview', async () => {
      const source = await download(path`/api/files/${fileId}/download`, { read: 'text' })
      if (source.length > MAX_PAGE_LENGTH) throw new Error('Choose an HTML mockup under 2 MB.')
      setPreview({ sourceDocument: document, source, fileId })
    })
  return (
    <div className="qv-mockups">
      <SegmentedControlField
        label="Choose a prototype type"
        options={[
          { value: 'flow', label: 'Screen flow' },
          { value: 'html', label: 'HTML mockup' },
        ]}
        value={mode}
        onChange={(next) => {
          setMode(next)
          setPreview(null)
        }}
      />
      <ActionError>{action.error}</ActionError>
      {mode === 'html' && (
        <LinkedMockupFileSection
          fileId={document.mockup_file_id ?? null}
          isLoading={action.busy}
          onOpen={openLinkedMockup}
        />
      )}
      {mode === 'flow' && flow && selectedScreen && (
        <ScreenFlowEditor
          document={document}
          flow={flow}
          selectedScreen={selectedScreen}
          isLoading={action.busy}
          onSelect={setLastSelection}
          onRunPrototype={runSavedPrototype}
        />
      )}
      {mode === 'flow' && !selectedScreen && (
        <>
          <HintText>{FLOW_HINT}</HintText>
          <div>
            <Button
              tone="primary"
              disabled={busy}
              onClick={() =>
                changeDocument(design, { prototype: getDefaultPrototypeFlow(document) })
              }
            >
              Set up screen flow
            </Button>
          </div>
        </>
      )}
      {visiblePreview && (
        <div ref={container} className="qv-mockup-preview">
          <InteractivePreview
            key={`${visiblePreview.fileId ?? 'scene'}:${saved?.revision}`}
            source={visiblePreview.source}
            fileId={visiblePreview.fileId}
            title={`${document.title} — prototype`}
            threadId={threadId}
          />
        </div>
      )}
    </div>
  )
}
