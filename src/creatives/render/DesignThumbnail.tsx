import { ArtworkImage } from '../../kit/ui/index.ts'
import { withQuery } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import type { DesignSummary } from '../document/records.ts'
import './card-art.css'

interface DesignThumbnailProps {
  design: Pick<DesignSummary, 'id' | 'revision' | 'title' | 'has_interactive'>
}

/** The first page of a saved design, as its revision shows it. */
export const DesignThumbnail = ({ design: { id, revision, title } }: DesignThumbnailProps) => (
  <ArtworkImage
    className="qv-creative-art"
    src={withQuery(path`/api/creatives/designs/${id}/thumbnail`, { revision })}
    alt={`${title} preview`}
    loading="lazy"
  />
)
