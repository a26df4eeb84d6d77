/*
 * Shows one page at a time of the version held in `viewedVersion`, as an image with page selection
 * and zoom. Page and zoom are local state, while leaving or restoring the version goes through the
 * session functions. The shown version, page and title are also passed to the panel adapter.
 * Nothing here writes to the design's document directly.
 */
import { Minus, Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { ArtworkImage, Button, IconButton, Select, Toolbar } from '../../../kit/ui/index.ts'
import { getPages } from '../../document/pages.ts'
import type { DesignRevision } from '../../document/records.ts'
import { useFitWidth } from '../../kit/useFitWidth.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { SECTIONS } from '../registered.ts'
import { openSavedVersion, restoreSavedVersion } from '../session/versions.ts'
import { getRevisionArtworkUrl } from './artwork.ts'
import './versions.css'

/** Displays the pages of an earlier version of the design. They can't be edited. */
export function ViewedVersionPreview() {
  const viewed = useOpenDesignState((state) => state.viewedVersion)
  // Renders nothing while no version is viewed. The key remounts the preview for another design or
  // revision, which resets page and zoom; otherwise, page index 4 could carry over to a version
  // with only two pages.
  return viewed && <VersionPreview key={`${viewed.id}:${viewed.revision}`} version={viewed} />
}

/**
 * Percentages of the fitted width, not of the design's own pixel size. From 100, two steps down
 * reach 50 and four steps up reach 200; the buttons clamp to these bounds and are disabled at
 * them.
 */
const ZOOM = { least: 50, most: 200, step: 25 }

function VersionPreview({ version }: { version: DesignRevision }) {
  const { id, revision, document } = version
  const { busy, design, core } = useStudio()
  const [pageIndex, setPageIndex] = useState(0)
  const [zoom, setZoom] = useState(100)
  const pages = getPages(document)
  // If there is no page at this index, the document's own title and size are used, so the layout
  // below still has an aspect ratio.
  const { title, width, height } = pages[pageIndex] ?? document
  const container = useRef<HTMLDivElement>(null)
  // Width at which the page fits the container, taken as 0 while the hook has no value. The
  // artwork's width is `fit * zoom / 100`: a fit of 600 at 125% gives 750, and the "Fit" button
  // returns to 600 by setting the zoom to 100.
  const fit = useFitWidth(container, width, height) ?? 0
  // The review button calls `showSection('Review')`, so it is offered only if a section of that
  // name is registered.
  const hasReviewSection = SECTIONS.some(({ name }) => name === 'Review')
  // `page` is the zero-based index, whereas the labels on screen add 1: the second page is
  // reported as 1 and shown as "Page 2". `dirty` is constantly false because the preview has
  // nothing to save.
  usePanelAdapter({
    view: 'Saved version preview',
    selected: { design_id: id, revision, page: pageIndex, page_title: title },
    dirty: false,
    guidance: 'Read-only saved artwork. Browsing does not restore or change the current design.',
  })
  // The buttons that leave, review or restore the version wait until the studio isn't busy, but
  // paging and zooming stay available because they change only local state. Going back passes null
  // to `openSavedVersion`, whereas restoring passes this revision to `restoreSavedVersion`. Page
  // options without a title are labelled by position, so index 0 becomes "Page 1".
  return (
    <section className="qv-version" aria-label={`Saved version ${revision} preview`}>
      <header>
        <div>
          <strong>Viewing version {revision} · Read-only</strong>
          <p>
            Your current design is kept. Restore this version only if you want it to become the
            current design.
          </p>
        </div>
        <Toolbar>
          <Button
            tone="primary"
            size="small"
            data-qv-way-back=""
            disabled={busy}
            onClick={() => void openSavedVersion(core, null)}
          >
            Back to current version
          </Button>
          {hasReviewSection && (
            <Button size="small" disabled={busy} onClick={() => design.showSection('Review')}>
              Review this version
            </Button>
          )}
          <Button
            size="small"
            disabled={busy}
            onClick={() => void restoreSavedVersion(core, revision)}
          >
            Restore as current version
          </Button>
        </Toolbar>
      </header>
      <Toolbar>
        <Select
          aria-label="Saved version page"
          value={pageIndex}
          onChange={setPageIndex}
          options={pages.map((page, index) => ({
            value: index,
            label: page.title || `Page ${index + 1}`,
          }))}
        />
        <span>
          Page {pageIndex + 1} of {pages.length}
        </span>
        <IconButton
          icon={<Minus />}
          label="Zoom out saved version"
          disabled={zoom <= ZOOM.least}
          onClick={() => setZoom(Math.max(ZOOM.least, zoom - ZOOM.step))}
        />
        <span>{zoom}%</span>
        <IconButton
          icon={<Plus />}
          label="Zoom in saved version"
          disabled={zoom >= ZOOM.most}
          onClick={() => setZoom(Math.min(ZOOM.most, zoom + ZOOM.step))}
        />
        <Button tone="quiet" size="small" onClick={() => setZoom(100)}>
          Fit
        </Button>
      </Toolbar>
      <div
        ref={container}
        className="qv-version-artwork"
        role="region"
        aria-label="Artwork"
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- The arrow keys have to scroll it.
        tabIndex={0}
      >
        <div style={{ width: (fit * zoom) / 100, aspectRatio: `${width} / ${height}` }}>
          <ArtworkImage
            src={getRevisionArtworkUrl(id, revision, pageIndex)}
            alt={`${document.title}, version ${revision}, page ${pageIndex + 1}`}
          />
        </div>
      </div>
    </section>
  )
}
