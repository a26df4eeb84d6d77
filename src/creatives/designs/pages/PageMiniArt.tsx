import type { DesignPage } from '../../document/records.ts'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'

/**
 * A thumbnail of a page. It is hidden from screen readers, because it is used in buttons that have
 * the page's name.
 */
export const PageMiniArt = ({ page }: { page: DesignPage }) => (
  <span className="qv-page-art" aria-hidden="true">
    <CreativeCardArt page={page} />
  </span>
)
