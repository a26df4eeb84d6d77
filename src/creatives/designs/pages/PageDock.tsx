/*
 * Renders three groups of buttons for moving between pages, zooming the canvas, and adding or
 * removing pages. Each group selects its own part of the design's state, so a change of zoom
 * doesn't have to re-render the page buttons. Page and zoom changes go to the design session,
 * whereas the choice of view belongs to the parent and is only reported through `onView`. Page
 * indexes start at 0 and are shown to the user from 1.
 */
import {
  ChevronLeft,
  ChevronRight,
  CopyPlus,
  GalleryHorizontalEnd,
  LayoutGrid,
  Maximize,
  Minus,
  Plus,
  FilePlus2,
} from 'lucide-react'
import { IconButton, Select } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import { getPages } from '../../document/pages.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { getCanvasScale } from '../session/createDesignSession.ts'
import { addPage, canRemovePage, confirmAndRemovePage } from '../session/pages.ts'
import { ZOOM_RANGE, getNextZoomPercent, getZoomOptions } from './zoom.ts'

/**
 * `canvas` has no button of its own: it is the view that remains when neither thumbnails nor grid
 * is switched on.
 */
export type PagesView = 'canvas' | 'thumbnails' | 'grid'

interface PageDockProps {
  view: PagesView
  onView: (view: PagesView) => void
}

/** The bar below the canvas, with buttons for switching pages, zooming and adding pages. */
export const PageDock = (props: PageDockProps) => (
  <div className="qv-page-dock" data-qv-foot="">
    <PageNavigation />
    <CanvasZoomControls />
    <PageActions {...props} />
  </div>
)

function PageNavigation() {
  const { design } = useStudio()
  const { page, titles } = useCurrentPageAndPageTitles()
  return (
    <div role="group" aria-label="Page navigation">
      <IconButton
        icon={<ChevronLeft />}
        label="Previous page"
        disabled={page === 0}
        onClick={() => design.showPage(page - 1)}
      />
      <Select
        aria-label="Page / artboard"
        title={`Page ${page + 1} of ${titles.length}`}
        value={page}
        onChange={design.showPage}
        options={titles.map((title, index) => ({ value: index, label: `${index + 1}. ${title}` }))}
      />
      {titles.length > 1 && (
        <small>
          Page {page + 1} of {titles.length}
        </small>
      )}
      <IconButton
        icon={<ChevronRight />}
        label="Next page"
        disabled={page === titles.length - 1}
        onClick={() => design.showPage(page + 1)}
      />
    </div>
  )
}

/**
 * Returns the index of the current page and the titles of all pages. Selects only these, so that
 * changes to the artwork don't re-render the page buttons.
 */
function useCurrentPageAndPageTitles() {
  const page = useOpenDesignState((state) => state.page)
  // This builds a new array on each run, so avoiding re-renders depends on the selected titles
  // being compared by content, not by identity.
  const titles = useOpenDesignState(({ document }) =>
    document ? getPages(document).map(({ title }) => title) : [],
  )
  return { page, titles }
}

function CanvasZoomControls() {
  const { design } = useStudio()
  // `zoom` is either a percentage or `fit`, so the buttons can't calculate with it. They use
  // `percent`, the scale as a number, which also works while the page is fitted. From 37.4%, for
  // example, zooming in rounds to 40 and goes to 50%, and zooming out goes to 30%. The scales are
  // factors, hence the multiplication by 100.
  const { zoom, fit, percent } = useOpenDesignState((state) => ({
    zoom: state.zoom,
    fit: state.fitScale * 100,
    percent: getCanvasScale(state) * 100,
  }))
  return (
    <div role="group" aria-label="Canvas zoom">
      <IconButton
        icon={<Minus />}
        label="Zoom out"
        disabled={percent <= ZOOM_RANGE.min}
        onClick={() => design.zoomTo(getNextZoomPercent(percent, -1))}
      />
      <Select
        aria-label="Canvas zoom"
        value={zoom}
        onChange={design.zoomTo}
        options={getZoomOptions(zoom, fit)}
      />
      <IconButton
        icon={<Plus />}
        label="Zoom in"
        disabled={percent >= ZOOM_RANGE.max}
        onClick={() => design.zoomTo(getNextZoomPercent(percent, 1))}
      />
      <IconButton
        icon={<Maximize />}
        label="Fit page to canvas"
        onClick={() => design.zoomTo('fit')}
      />
    </div>
  )
}

function PageActions({ view, onView }: PageDockProps) {
  const { design } = useStudio()
  // The limit counts the first page too, because `getPages` covers it. Comparing with `>=` also
  // blocks adding pages to a design that is already above the limit. Adding and duplicating share
  // this check, as both create one page.
  const { isFull, canRemove, readOnly } = useOpenDesignState((state) => ({
    isFull: state.document !== null && getPages(state.document).length >= LIMITS.pages,
    canRemove: canRemovePage(state),
    readOnly: state.readOnly,
  }))
  // Pressing the button of the active view returns to the canvas. Pressing the other one switches
  // directly, for example from grid to thumbnails. These buttons stay enabled in read-only
  // designs, because they don't change the document.
  const togglePagesView = (targetView: PagesView) =>
    onView(view === targetView ? 'canvas' : targetView)
  return (
    <div role="group" aria-label="Page actions">
      <IconButton
        icon={<FilePlus2 />}
        label="Add page"
        title={
          isFull
            ? `This design has reached its ${LIMITS.pages}-page limit`
            : 'Add an empty page with this page’s size'
        }
        disabled={readOnly || isFull}
        onClick={() => addPage(design)}
      />
      <IconButton
        icon={<CopyPlus />}
        label="Duplicate page"
        disabled={readOnly || isFull}
        onClick={() => addPage(design, { copies: true })}
      />
      <IconButton
        icon="delete"
        label="Remove page"
        title={
          canRemove
            ? 'Remove page'
            : 'The first page is kept. Remove prototype links before deleting other pages.'
        }
        disabled={readOnly || !canRemove}
        onClick={() => confirmAndRemovePage(design)}
      />
      <IconButton
        icon={<GalleryHorizontalEnd />}
        label="Thumbnails"
        aria-pressed={view === 'thumbnails'}
        onClick={() => togglePagesView('thumbnails')}
      />
      <IconButton
        icon={<LayoutGrid />}
        label="Page grid"
        aria-pressed={view === 'grid'}
        onClick={() => togglePagesView('grid')}
      />
    </div>
  )
}
