/*
 * Shows the pages of a document as images, with links laid over the clauses that have findings.
 * The scroll container is shared: panning and zooming, the search for a finding's highlights and
 * the loading of nearby images all work on that element. Clicking a highlight reports its finding
 * through onSelectFinding, while a scroll request from outside is matched to highlights by their
 * data attribute.
 */
import {
  memo,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
} from 'react'
import {
  Button,
  IconButton,
  useIsPrinting,
  useMediaFile,
  usePanAndZoom,
} from '../../kit/ui/index.ts'
import type { Id, ReviewedDocument, ReviewedPage } from '../record/review.ts'
import { SEVERITY_LABELS } from '../record/vocabulary.ts'
import { useScrollToFinding, type ScrollRequest } from './useScrollToFinding.ts'
import { getHighlightsByPage, type HighlightBox } from './pageHighlights.ts'
import type { PlacedFinding } from './placedFinding.ts'

interface HighlightedDocumentPagesProps {
  document: ReviewedDocument
  findings: readonly PlacedFinding[]
  scrollRequest: ScrollRequest
  onSelectFinding: (findingId: Id) => void
  /** Other tools for the document, before and after the zoom buttons. */
  leadingTools: ReactNode
  trailingTools: ReactNode
}

/**
 * Zoom is a factor here, not a percentage: 1 is the "Fit width" size and is displayed as 100%.
 */
const MIN_ZOOM = 0.5
const MAX_ZOOM = 4
const ZOOM_STEP = 0.25

/**
 * Keeps any requested zoom within the limits, for example 4.25 becomes 4 and 0.25 becomes 0.5.
 */
const clampZoom = (zoom: number) => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom))

/** Shows the original pages, with highlights on the clauses that have findings. */
export function HighlightedDocumentPages(props: HighlightedDocumentPagesProps) {
  const { document, findings, scrollRequest, onSelectFinding, leadingTools, trailingTools } = props
  // State instead of a ref, because setting it renders again once the element exists. The hooks
  // below and the observers of the pages then receive the element instead of null.
  const [scrollContainer, setScrollContainer] = useState<HTMLElement | null>(null)
  const [zoom, setZoom] = useState(1)
  // Buttons and gestures both go through this function, so the zoom can't leave its range. It
  // stays the same function between renders.
  const changeZoom = useCallback((newZoom: number) => setZoom(clampZoom(newZoom)), [])
  usePanAndZoom(scrollContainer, { zoom, onZoom: changeZoom })
  // A finding can have several boxes, so all matching elements are returned, or none before the
  // container is mounted. CSS.escape keeps special characters in an id from breaking the selector.
  useScrollToFinding(scrollRequest, (findingId) => [
    ...(scrollContainer?.querySelectorAll<HTMLElement>(
      `[data-highlight-id="${CSS.escape(String(findingId))}"]`,
    ) ?? []),
  ])
  return (
    <>
      <div className="qv-review-tools">
        {leadingTools}
        <span className="qv-document-gap" />
        <IconButton
          icon={<span>−</span>}
          label="Zoom out"
          disabled={zoom <= MIN_ZOOM}
          onClick={() => changeZoom(zoom - ZOOM_STEP)}
        />
        <Button tone="quiet" size="small" onClick={() => changeZoom(1)}>
          Fit width
        </Button>
        <IconButton
          icon="add"
          label="Zoom in"
          disabled={zoom >= MAX_ZOOM}
          onClick={() => changeZoom(zoom + ZOOM_STEP)}
        />
        <output>{Math.round(zoom * 100)}%</output>
        {trailingTools}
      </div>
      <div
        ref={setScrollContainer}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- lets users scroll by arrow keys
        tabIndex={0}
        className="qv-page-view"
        role="region"
        aria-label="Pages"
      >
        <div
          className="qv-page-column"
          data-enlarged={zoom > 1}
          style={{ '--qv-document-zoom': zoom } as CSSProperties}
        >
          <Pages
            scrollContainer={scrollContainer}
            document={document}
            findings={findings}
            onSelectFinding={onSelectFinding}
          />
        </div>
        <p>
          Drag to pan · Click a highlight to jump to the finding · Switch to text view for
          selectable text
        </p>
      </div>
    </>
  )
}

interface PagesProps extends Pick<
  HighlightedDocumentPagesProps,
  'document' | 'findings' | 'onSelectFinding'
> {
  scrollContainer: HTMLElement | null
}

/**
 * The pages with their highlights. Memoized, so that they don't re-render on zoom, which only
 * changes the column around them.
 */
const Pages = memo(function Pages({
  scrollContainer,
  document,
  findings,
  onSelectFinding,
}: PagesProps) {
  // Recomputed only when the findings or the document change, not when a page or the container
  // updates.
  const highlightsByPage = useMemo(
    () => getHighlightsByPage(findings, document.words),
    [findings, document],
  )
  return document.pages.map((page) => (
    <DocumentPage
      key={page.page}
      page={page}
      scrollContainer={scrollContainer}
      highlights={highlightsByPage.get(page.page) ?? NO_HIGHLIGHTS}
      onSelectFinding={onSelectFinding}
    />
  ))
})

/**
 * Shared fallback for pages that have no entry in the map, so they receive the same empty list on
 * each render.
 */
const NO_HIGHLIGHTS: readonly HighlightBox[] = []

interface DocumentPageProps {
  page: ReviewedPage
  scrollContainer: HTMLElement | null
  highlights: readonly HighlightBox[]
  onSelectFinding: (findingId: Id) => void
}

/**
 * Only the box marked `isFirst` can be reached with the Tab key and is exposed to screen readers.
 * The finding's other boxes remain clickable but are hidden from them, so that they don't repeat
 * the same label.
 */
function DocumentPage({ page, scrollContainer, highlights, onSelectFinding }: DocumentPageProps) {
  const { width, height, page: pageNumber, url } = page
  const pageRef = useRef<HTMLDivElement>(null)
  const [isNear, setNear] = useState(false)
  // Printing needs the images of all pages, including those far from the visible area.
  const isPrinting = useIsPrinting()
  useEffect(() => {
    // The container is null on the first render. The effect runs again as soon as it is set.
    if (!scrollContainer || !pageRef.current) return undefined
    // Several changes can arrive in one call, and only the last entry describes the current state.
    // The margin mounts an image 600px before its page scrolls into view, and the image is removed
    // again beyond that. The page keeps its aspect ratio without the image, so the scroll position
    // doesn't jump.
    const observer = new IntersectionObserver(
      (entries) => setNear(entries.at(-1)?.isIntersecting ?? false),
      { root: scrollContainer, rootMargin: '600px' },
    )
    observer.observe(pageRef.current)
    return () => observer.disconnect()
  }, [scrollContainer])
  // Boxes use the same unit as the page size, so percentages keep them in place at any zoom: x =
  // 150 on a page 600 wide gives "25%".
  const formatPercent = (part: number, whole: number) => `${(100 * part) / whole}%`
  return (
    <div
      ref={pageRef}
      className="qv-review-page"
      data-pdf-page={pageNumber}
      style={{ aspectRatio: `${width} / ${height}` }}
    >
      {(isNear || isPrinting) && <PageImage url={url} number={pageNumber} />}
      {highlights.map(({ finding, isFirst, x, y, w, h }) => (
        <a
          key={`${finding.id}:${x}:${y}`}
          href={`#finding-${finding.id}`}
          data-highlight-id={finding.id}
          data-severity={finding.severity}
          tabIndex={isFirst ? 0 : -1}
          aria-hidden={isFirst ? undefined : true}
          aria-label={`${SEVERITY_LABELS[finding.severity]}: ${finding.risk}`}
          title={`${SEVERITY_LABELS[finding.severity]} — click for details`}
          draggable={false}
          style={{
            left: formatPercent(x, width),
            top: formatPercent(y, height),
            width: formatPercent(w, width),
            height: formatPercent(h, height),
          }}
          onClick={(event) => {
            // Stops the browser from following the fragment link, so that selecting the finding is
            // left to the callback.
            event.preventDefault()
            onSelectFinding(finding.id)
          }}
        />
      ))}
      <small aria-hidden="true">Page {pageNumber}</small>
    </div>
  )
}

function PageImage({ url, number }: { url: string; number: number }) {
  // While there is neither a source nor an error, nothing is rendered and the page stays blank at
  // its full size.
  const { src, error, retry } = useMediaFile(url, { accept: 'image/*' })
  /** Whether the browser couldn't display the file, although it has loaded. */
  const [isBroken, setBroken] = useState(false)
  if (error || isBroken)
    return (
      <p role="alert">
        Page {number} could not be loaded.{' '}
        <Button
          size="small"
          onClick={() => {
            // Clearing the flag mounts the image again with the file that has already loaded. Only
            // a loading error fetches it again.
            setBroken(false)
            if (error) void retry()
          }}
        >
          Try again
        </Button>
      </p>
    )
  return (
    src && (
      <img src={src} alt={`Page ${number}`} draggable={false} onError={() => setBroken(true)} />
    )
  )
}
