import { addQueryToPath } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'

/** Returns the URL of a picture that shows a page of a saved version. */
export const getRevisionArtworkUrl = (id: number, revision: number, page = 0): string =>
  addQueryToPath(path`/api/creatives/designs/${id}/revisions/${revision}/artwork`, { page })
