/*
 * Holds the choice between canvas, thumbnails and grid, and passes it to the dock, whose buttons
 * change it. In the grid view the canvas is hidden but stays mounted, so its components keep their
 * state. Choosing a page in the grid opens it and continues with the thumbnails, while the back
 * button leads to the plain canvas.
 */
import { useState, type ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { PageCards } from './PageCards.tsx'
import { PageDock, type PagesView } from './PageDock.tsx'
import './page-strip.css'

/** Shows either the canvas with thumbnails of the pages below it, or a grid of all pages. */
export function PageStrip({ children }: { children: ReactNode }) {
  const { design } = useStudio()
  const [view, setView] = useState<PagesView>('canvas')
  return (
    <section className="qv-page-strip" aria-label="Design canvas and pages" data-view={view}>
      {view === 'grid' && (
        <AllPagesGrid
          onBack={() => setView('canvas')}
          onPage={(page) => {
            design.showPage(page)
            setView('thumbnails')
          }}
        />
      )}
      <div className="qv-page-stage" hidden={view === 'grid'}>
        {children}
      </div>
      {view === 'thumbnails' && (
        <nav aria-label="Page thumbnails">
          <PageCards onPage={design.showPage} />
        </nav>
      )}
      <PageDock view={view} onView={setView} />
    </section>
  )
}

interface AllPagesProps {
  onBack: () => void
  onPage: (page: number) => void
}

function AllPagesGrid({ onBack, onPage }: AllPagesProps) {
  // The first page is stored in the document itself and `pages` holds only the others, so three
  // entries there mean four pages. A missing list counts as one page.
  const count = useOpenDesignState(({ document }) => 1 + (document?.pages?.length ?? 0))
  return (
    <div className="qv-page-grid">
      <header>
        <h4>All {count} pages</h4>
        <p>Choose a page to edit it.</p>
        <Button size="small" data-qv-way-back="" onClick={onBack}>
          Back to canvas
        </Button>
      </header>
      <PageCards onPage={onPage} />
    </div>
  )
}
