/*
 * Shows a saved design as a lazily loaded image, or as a scaled-down page if it has interactive
 * parts. The revision is part of both requests, so another revision is loaded anew.
 */
import { ArtworkImage } from '../../kit/ui/index.ts'
import { addQueryToPath } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import type { DesignSummary } from '../document/records.ts'
import { MockupThumbnail } from './MockupThumbnail.tsx'
import './card-art.css'

export interface DesignThumbnailProps {
  design: Pick<DesignSummary, 'id' | 'revision' | 'title' | 'has_interactive'>
}

/** Thumbnail of a saved design. Shows the first page of the given revision. */
export function DesignThumbnail({ design }: DesignThumbnailProps) {
  const { id, revision, title, has_interactive } = design
  // The key remounts the mockup for another design or revision, which resets its state.
  if (has_interactive) return <MockupThumbnail key={`${id}:${revision}`} design={design} />
  return (
    <ArtworkImage
      className="qv-creative-art"
      src={addQueryToPath(path`/api/creatives/designs/${id}/thumbnail`, { revision })}
      alt={`${title} preview`}
      loading="lazy"
    />
  )
}
