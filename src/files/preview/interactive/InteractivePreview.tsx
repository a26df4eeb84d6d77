import { useEffect, useState } from 'react'
import {
  setInteractivePreviewSnapshot,
  useReloadOnResourceChange,
  usePanelAdapter,
  type InteractivePreviewState,
} from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { HighlightedCode, Notice, Spinner } from '../../../kit/ui/index.ts'
import { createPreviewedPageStore } from './previewedPage.ts'
import { HtmlPreviewToolbar } from './HtmlPreviewToolbar.tsx'
import { InteractivePageFrame } from './InteractivePageFrame.tsx'
import { useSha256Digest } from './useSha256Digest.ts'
import { usePreviewAreaSize } from './usePreviewAreaSize.ts'
import { getPreviewSizeAndScale, type ViewportId } from './viewports.ts'
import '../file-text.css'
import './interactive-preview.css'

interface InteractivePreviewProps {
  /** HTML of the previewed page. */
  source: string
  title?: string
  /** ID of the stored file that contains this page. */
  fileId?: number | null
  /** ID of the conversation that the page belongs to. */
  threadId?: number | null
  /** Whether the assistant is still writing the page. The page only runs once it is complete. */
  streaming?: boolean
  /**
   * Set if the page belongs to a design in Creatives. Changes are then saved in that design, not in
   * the user's files.
   */
  managed?: { id: number; revision: number }
}

/**
 * The options that the user has chosen in the interactive preview, such as the screen size. They
 * are kept when another page is displayed.
 */
export interface PreviewView {
  tab: 'preview' | 'code'
  viewport: ViewportId
  isLandscape: boolean
  isRunning: boolean
}

const INITIAL_VIEW: PreviewView = {
  tab: 'preview',
  viewport: 'fit',
  isLandscape: false,
  isRunning: true,
}
const EMPTY_REPORT: InteractivePreviewState = { text: '', controls: '', lastAction: '', error: '' }

/**
 * Lets the user try an HTML page that the assistant has made. The page runs in a frame, without
 * access to the app or the internet.
 */
export default function InteractivePreview({
  source,
  title = 'Interactive preview',
  fileId = null,
  threadId = null,
  streaming = false,
  managed,
}: InteractivePreviewProps) {
  const pageStore = usePreviewedPageStore(source, fileId)
  const page = useStore(pageStore)
  const [view, setView] = useState(INITIAL_VIEW)
  const [report, setReport] = useState<InteractivePreviewState | null>(null)
  const [stage, setStage] = useState<HTMLElement | null>(null)
  const { width, height, scale } = getPreviewSizeAndScale(
    view.viewport,
    view.isLandscape,
    usePreviewAreaSize(stage, managed !== undefined),
  )
  const digest = useSha256Digest(streaming ? null : page.html)
  const { html, busy, notice, error } = page
  const isShown = view.isRunning && !streaming && view.tab === 'preview'
  const lastReport = report ?? EMPTY_REPORT

  useEffect(() => {
    if (streaming) setInteractivePreviewSnapshot(threadId, null)
    else if (isShown) setInteractivePreviewSnapshot(threadId, { html, width, height })
  }, [threadId, html, width, height, isShown, streaming])

  usePanelAdapter({
    view: `interactive-preview:${view.tab}`,
    selected: {
      file_id: page.fileId,
      design_id: managed?.id,
      revision: managed?.revision,
      title,
      source_sha256: digest,
      viewport: view.viewport,
      orientation: view.isLandscape ? 'landscape' : 'portrait',
    },
    preview: {
      rendered_text: lastReport.text,
      controls: lastReport.controls,
      last_action: lastReport.lastAction,
      error: lastReport.error,
      running: isShown,
      saved: managed !== undefined || page.fileId !== null,
      source_sha256: digest,
    },
    loading: busy || streaming,
    guidance: managed ? DESIGN_GUIDANCE : GUIDANCE,
  })

  useReloadOnResourceChange(['files'], pageStore.refreshVersions)

  return (
    <div className="qv-preview" data-panel-section="Interactive preview">
      <HtmlPreviewToolbar
        pageStore={pageStore}
        page={page}
        view={view}
        streaming={streaming}
        origin={{ title, threadId }}
        isManaged={managed !== undefined}
        onViewChange={(changes) => setView({ ...view, ...changes })}
      />
      {notice && <Notice tone="success">{notice}</Notice>}
      {error && <Notice tone="error">{error}</Notice>}
      {lastReport.error && (
        <Notice tone="warning">
          This preview encountered an error. Ask Quorvin to fix it, or restart it.
        </Notice>
      )}
      {view.tab === 'code' ? (
        <pre className="qv-file-text" data-panel-private="">
          <HighlightedCode code={html} language="xml" isStreaming={streaming} />
        </pre>
      ) : (
        <div ref={setStage} className="qv-preview-stage">
          {streaming && (
            <p role="status">
              <Spinner /> Preparing the preview…
            </p>
          )}
          {!streaming && !view.isRunning && <p>Preview stopped. Run preview to start again.</p>}
          {isShown && (
            <div style={{ width: width * scale, height: height * scale }}>
              <div style={{ width, height, scale }}>
                <InteractivePageFrame
                  key={page.token}
                  html={html}
                  token={page.token}
                  onReport={setReport}
                />
              </div>
            </div>
          )}
        </div>
      )}
    </div>
  )
}

const DESIGN_GUIDANCE =
  'This is a revisioned Creatives prototype. Use creative_inspect design_id, then creative_update with prototype_request to stage changes. Do not use file_edit. Approval is separate from generation.'
const GUIDANCE =
  'This is a simulated prototype. Interactions are not real business actions. Revise a saved file through the existing file_edit tool; preserve prior versions. Unsaved previews are revised with complete HTML in chat. Never claim visual details beyond the reported preview text.'

/**
 * Returns the store of the previewed page. Another source or file gets a new store, so that late
 * responses for the old page don't affect it.
 */
function usePreviewedPageStore(source: string, fileId: number | null) {
  const createPage = () => ({ source, fileId, store: createPreviewedPageStore(source, fileId) })
  const [page, setPage] = useState(createPage)
  if (page.source === source && page.fileId === fileId) return page.store
  const newPage = createPage()
  setPage(newPage)
  return newPage.store
}
