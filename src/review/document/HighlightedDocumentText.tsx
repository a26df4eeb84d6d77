/*
 * Renders text that has already been split into pages and segments, where a segment is either
 * plain text or a highlighted link to a finding. Clicking a link reports the finding to the
 * parent. In the other direction, a scroll request is translated to the finding whose highlight
 * covers the text, and the links with that id are handed to useScrollToFinding.
 */
import { memo, useRef } from 'react'
import type { Id } from '../record/review.ts'
import { SEVERITY_LABELS } from '../record/vocabulary.ts'
import { useScrollToFinding, type ScrollRequest } from './useScrollToFinding.ts'
import type { HighlightedText, Segment, TextHighlight } from './textHighlights.ts'

interface HighlightedDocumentTextProps {
  highlightedText: HighlightedText
  scrollRequest: ScrollRequest
  onSelectFinding: (findingId: Id) => void
}

/** The document's text, for reading, selecting and copying. */
export function HighlightedDocumentText({
  highlightedText,
  scrollRequest,
  onSelectFinding,
}: HighlightedDocumentTextProps) {
  const scrollContainer = useRef<HTMLDivElement>(null)
  useScrollToFinding(scrollRequest, (findingId) => {
    // If clauses overlap, the text of this finding may be highlighted for another one.
    const highlightedId = highlightedText.highlightedFindingIdByFinding.get(findingId)
    // One highlight can consist of several segments, so all of its links are collected. Before the
    // container is mounted, the result is an empty list.
    const links = scrollContainer.current?.querySelectorAll<HTMLElement>(
      `[data-highlight-id="${highlightedId}"] > a`,
    )
    return [...(links ?? [])]
  })
  // Pages without segments don't count as text, so a document of only empty pages shows the
  // message below too.
  const hasText = highlightedText.pages.some((segments) => segments.length > 0)
  return (
    <div
      ref={scrollContainer}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- lets users scroll by arrow keys
      tabIndex={0}
      className="qv-text-view"
      role="region"
      aria-label="Document text"
    >
      {hasText ? (
        <>
          <Sheet pages={highlightedText.pages} onSelectFinding={onSelectFinding} />
          <p>Click a highlight to jump to the finding · Highlights are color-coded by severity</p>
        </>
      ) : (
        <p>
          Document text not available.
          <br />
          <small>The document may have been deleted from storage.</small>
        </p>
      )}
    </div>
  )
}

interface SheetProps extends Pick<HighlightedDocumentTextProps, 'onSelectFinding'> {
  pages: HighlightedText['pages']
}

/**
 * Memoized, so that a new scroll request alone doesn't render the whole text again. This works
 * only as long as the parent passes the same pages and the same callback. Plain segments are bare
 * strings, which need no key in React, while highlights use their offset.
 */
const Sheet = memo(({ pages, onSelectFinding }: SheetProps) => (
  <article className="qv-text-sheet">
    {pages.map((segments, index) => (
      // oxlint-disable-next-line react/no-array-index-key -- the pages never change
      <section key={index}>
        {index > 0 && <TextPageBreak pageNum={index + 1} />}
        {segments.map(({ offset, text, highlight }: Segment) =>
          highlight ? (
            <Highlight
              key={offset}
              highlight={highlight}
              text={text}
              onSelectFinding={onSelectFinding}
            />
          ) : (
            text
          ),
        )}
      </section>
    ))}
  </article>
))
// The component is an anonymous arrow function, so React's developer tools need the name set here.
Sheet.displayName = 'Sheet'

/**
 * Appears before the second and later pages only: index 1 gives "Page 2". It is hidden from screen
 * readers, so it doesn't interrupt the text.
 */
const TextPageBreak = ({ pageNum }: { pageNum: number }) => (
  <div className="qv-text-break" aria-hidden="true">
    Page {pageNum}
  </div>
)

interface HighlightProps extends Pick<HighlightedDocumentTextProps, 'onSelectFinding'> {
  highlight: TextHighlight
  text: string
}

/**
 * Highlighted text of a finding. It is a link instead of a button, because the text of a button
 * wouldn't wrap.
 */
const Highlight = ({
  highlight: { findingId, severity },
  text,
  onSelectFinding,
}: HighlightProps) => (
  <mark
    data-highlight-id={findingId}
    data-severity={severity}
    title={`${SEVERITY_LABELS[severity]} — click for details`}
  >
    <a
      href={`#finding-${findingId}`}
      onClick={(event) => {
        // Keeps the browser from jumping to the fragment itself, because the parent decides how to
        // show the finding.
        event.preventDefault()
        onSelectFinding(findingId)
      }}
    >
      {text}
    </a>
  </mark>
)
