import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { readWorkspaceItem, type CreativeWorkspaceItem } from './records.ts'

/**
 * Loads a saved item, such as a brand kit or a video, with its data. Returns null if the response
 * isn't an item.
 */
export const loadWorkspaceItem = async (
  id: number,
  signal?: AbortSignal,
): Promise<CreativeWorkspaceItem | null> =>
  readWorkspaceItem(await creativesApi(path`workspace/${id}`, null, { ...(signal && { signal }) }))
