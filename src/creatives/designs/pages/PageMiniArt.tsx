import type { DesignPage } from '../../document/records.ts'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'

/** A page as a small picture, for buttons that have its name. */
export const PageMiniArt = ({ page }: { page: DesignPage }) => (
  <span className="qv-page-art" aria-hidden="true">
    <CreativeCardArt page={page} />
  </span>
)
