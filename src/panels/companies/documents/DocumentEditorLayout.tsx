import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { isFocusLostOrOnFallback, PanelTabs } from '../../../kit/ui/index.ts'
import './documents.css'

/**
 * The part of the document editor that is visible on small screens: the editing tools or the page.
 */
type DocumentView = 'structure' | 'preview'

export interface SectionNavigation {
  activeId: number | null
  view: DocumentView
  /** Marks a section of the document as active. */
  activate: (id: number) => void
  setView: (view: DocumentView) => void
  /** Marks a section of the document as active and scrolls the document's page to it. */
  show: (id: number) => void
  /**
   * Marks no section as active. On small screens, also shows the editing tools instead of the page.
   */
  reset: () => void
  /**
   * Number of `show` calls. It changes with each call, so that the page also scrolls if the section
   * was already active.
   */
  scrollRequests: number
}

/**
 * Holds which section of a template or document is active and, for small screens, whether the
 * editing tools or the page are visible.
 */
export function useDocumentSectionNavigation(): SectionNavigation {
  const [state, setState] = useState({
    activeId: null as number | null,
    view: 'structure' as DocumentView,
    scrollRequests: 0,
  })
  const [actions] = useState(() => ({
    activate: (activeId: number) => setState((current) => ({ ...current, activeId })),
    setView: (view: DocumentView) => setState((current) => ({ ...current, view })),
    show: (activeId: number) =>
      setState(({ scrollRequests }) => ({
        activeId,
        view: 'preview',
        scrollRequests: scrollRequests + 1,
      })),
    reset: () => setState((current) => ({ ...current, activeId: null, view: 'structure' })),
  }))
  return { ...state, ...actions }
}

interface EditorFrameProps {
  label: string
  /**
   * Identifies the template or document. Use the same value as in the `data-qv-record` of its list
   * row, so that back navigation can return the keyboard focus to the row.
   */
  record: string
  header: ReactNode
  /** Errors and other messages, shown below the editor's header. */
  notices?: ReactNode
  navigation: SectionNavigation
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
export function DocumentEditorLayout(props: EditorFrameProps) {
  const { label, record, header, notices, navigation, steps, step, tools, page, footer } = props
  const { activeId, scrollRequests, view, setView } = navigation
  const frame = useRef<HTMLElement>(null)
  const sheet = useRef<HTMLDivElement>(null)
  // The focused list row was unmounted when the editor opened. Move keyboard focus to the editor.
  useLayoutEffect(() => {
    if (isFocusLostOrOnFallback()) frame.current?.focus({ preventScroll: true })
  }, [])
  useLayoutEffect(() => {
    const pane = sheet.current
    const section = scrollRequests > 0 && pane?.querySelector(`#doc-block-${activeId}`)
    if (!section || !pane) return
    const distance = section.getBoundingClientRect().top - pane.getBoundingClientRect().top
    pane.scrollTo({
      top: pane.scrollTop + distance,
      behavior: getScrollBehavior(),
    })
    // Scroll only after a `show` call, not whenever the active section changes.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [scrollRequests])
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
