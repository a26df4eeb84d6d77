import { withQuery } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'

/** Address of a page of a saved version as a picture. */
export const getRevisionArtworkUrl = (id: number, revision: number, page = 0): string =>
  withQuery(path`/api/creatives/designs/${id}/revisions/${revision}/artwork`, { page })
