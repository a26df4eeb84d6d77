import type { DesignPage } from '../../document/records.ts'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'

/**
 * A thumbnail of a design's page. It is hidden from screen readers, because the buttons that
 * contain it already have the page's name.
 */
export const PageMiniArt = ({ page }: { page: DesignPage }) => (
  <span className="qv-page-art" aria-hidden="true">
    <CreativeCardArt page={page} />
  </span>
)
