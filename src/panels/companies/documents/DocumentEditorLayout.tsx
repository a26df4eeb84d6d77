import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { isFocusLostOrOnFallback, PanelTabs } from '../../../kit/ui/index.ts'
import './documents.css'

/**
 * The part of the document editor that is visible on small screens: the editing tools (`structure`)
 * or the page (`preview`).
 */
type DocumentView = 'structure' | 'preview'

export interface BlockNavigation {
  /** Id of the active block, which is highlighted. */
  activeBlockId: number | null
  setActiveBlock: (id: number) => void
  /** Makes a block active, and scrolls the document's page to it. */
  showBlockOnPage: (id: number) => void
  /**
   * Number of `showBlockOnPage` calls. It changes with each call, so that the page also scrolls if
   * the block was already active.
   */
  scrollRequestCount: number
  view: DocumentView
  setView: (view: DocumentView) => void
}

/**
 * Holds which block of a template or document is active and, for small screens, whether the editing
 * tools or the page are visible.
 */
export function useBlockNavigation(): BlockNavigation {
  const [state, setState] = useState({
    activeBlockId: null as number | null,
    scrollRequestCount: 0,
    view: 'structure' as DocumentView,
  })
  const [actions] = useState(() => ({
    setActiveBlock: (id: number) => setState((current) => ({ ...current, activeBlockId: id })),
    showBlockOnPage: (id: number) =>
      setState(({ scrollRequestCount }) => ({
        activeBlockId: id,
        scrollRequestCount: scrollRequestCount + 1,
        view: 'preview',
      })),
    setView: (view: DocumentView) => setState((current) => ({ ...current, view })),
  }))
  return { ...state, ...actions }
}

interface DocumentEditorLayoutProps {
  label: string
  /**
   * Identifies the template or document. Use the same value as in the `data-qv-record` of its list
   * row, so that back navigation can return the keyboard focus to the row.
   */
  record: string
  header: ReactNode
  /** Errors and other messages, shown below the editor's header. */
  notices?: ReactNode
  navigation: BlockNavigation
  /** Tabs for the steps of the document builder. */
  steps?: ReactNode
  /**
   * The current step of the document builder. Changing it remounts `tools`, which resets their
   * scroll position.
   */
  step?: number
  /** Controls for editing the document. */
  tools: ReactNode
  page: ReactNode
  footer?: ReactNode
}

/**
 * Layout of the template and document editors: the editing tools next to the document's page or, on
 * small screens, only one of them at a time.
 */
export function DocumentEditorLayout(props: DocumentEditorLayoutProps) {
  const { label, record, header, notices, navigation, steps, step, tools, page, footer } = props
  const { activeBlockId, scrollRequestCount, view, setView } = navigation
  const frame = useRef<HTMLElement>(null)
  const sheet = useRef<HTMLDivElement>(null)
  // The focused list row was unmounted when the editor opened. Move keyboard focus to the editor.
  useLayoutEffect(() => {
    if (isFocusLostOrOnFallback()) frame.current?.focus({ preventScroll: true })
  }, [])
  useLayoutEffect(() => {
    const pane = sheet.current
    const block = scrollRequestCount > 0 && pane?.querySelector(`#doc-block-${activeBlockId}`)
    if (!block || !pane) return
    const distance = block.getBoundingClientRect().top - pane.getBoundingClientRect().top
    pane.scrollTo({
      top: pane.scrollTop + distance,
      behavior: getScrollBehavior(),
    })
    // Scroll only after a `showBlockOnPage` call, not whenever the active block changes.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [scrollRequestCount])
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
        {/* Make the page focusable, so that it can be scrolled with the keyboard. */}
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
