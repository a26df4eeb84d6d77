import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'
import { isFocusFree, PanelTabs } from '../../../kit/ui/index.ts'
import './documents.css'

/** Which of the two panes shows where there is room for one alone. */
type DocumentView = 'structure' | 'preview'

export interface ShownSection {
  activeId: number | null
  view: DocumentView
  /** Marks a section. */
  activate: (id: number) => void
  setView: (view: DocumentView) => void
  /** Marks a section and brings it into view on the page. */
  show: (id: number) => void
  /** Forgets which one was marked. */
  reset: () => void
  /** Grows with each section that is to be shown. */
  asked: number
}

/** Which section of a template or document is looked at, and where. */
export function useShownSection(): ShownSection {
  const [state, setState] = useState({
    activeId: null as number | null,
    view: 'structure' as DocumentView,
    asked: 0,
  })
  const [actions] = useState(() => ({
    activate: (activeId: number) => setState((now) => ({ ...now, activeId })),
    setView: (view: DocumentView) => setState((now) => ({ ...now, view })),
    show: (activeId: number) =>
      setState(({ asked }) => ({ activeId, view: 'preview', asked: asked + 1 })),
    reset: () => setState((now) => ({ ...now, activeId: null, view: 'structure' })),
  }))
  return { ...state, ...actions }
}

interface EditorFrameProps {
  label: string
  /** Its row in the list has the same name: there the way back leads whoever came by keyboard. */
  record: string
  header: ReactNode
  /** Between the header and the panes. */
  notices?: ReactNode
  shown: ShownSection
  /** How far the work on it has come. */
  steps?: ReactNode
  /** The one that is shown: each begins at its top. */
  step?: number
  /** What the document is edited with. */
  tools: ReactNode
  page: ReactNode
  footer?: ReactNode
}

/** A template or a document: tools at one side, its page at the other, or one of them at a time. */
export function EditorFrame(props: EditorFrameProps) {
  const { label, record, header, notices, shown, steps, step, tools, page, footer } = props
  const { activeId, asked, view, setView } = shown
  const frame = useRef<HTMLElement>(null)
  const sheet = useRef<HTMLDivElement>(null)
  // The row that opened it is gone: whoever came by keyboard goes on from here.
  useLayoutEffect(() => {
    if (isFocusFree()) frame.current?.focus({ preventScroll: true })
  }, [])
  useLayoutEffect(() => {
    const pane = sheet.current
    const section = asked > 0 && pane?.querySelector(`#doc-block-${activeId}`)
    if (!section || !pane) return
    const distance = section.getBoundingClientRect().top - pane.getBoundingClientRect().top
    pane.scrollTo({
      top: pane.scrollTop + distance,
      behavior: scrollMotion(),
    })
    // Only what was asked for scrolls the page.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [asked])
  return (
    <section
      ref={frame}
      className="qv-document-editor"
      aria-label={label}
      data-view={view}
      tabIndex={-1}
    >
      <header className="qv-document-editor-header" data-qv-record={record}>
        {header}
      </header>
      {notices}
      <div className="qv-document-ways">
        {steps && <div className="qv-document-steps">{steps}</div>}
        <div className="qv-document-views">
          <PanelTabs
            label="Document view"
            value={view}
            options={[
              { value: 'structure', label: 'Sections' },
              { value: 'preview', label: 'Document' },
            ]}
            onChange={setView}
          />
        </div>
      </div>
      <div className="qv-document-panes">
        <div key={step} className="qv-document-tools">
          {tools}
        </div>
        {/* Keyboards scroll it, too. */}
        <div
          ref={sheet}
          className="qv-document-sheet"
          role="region"
          aria-label="Page"
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          tabIndex={0}
        >
          {page}
        </div>
      </div>
      {footer && <footer className="qv-document-editor-footer">{footer}</footer>}
    </section>
  )
}
