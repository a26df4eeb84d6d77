import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { readItem, type CreativeWorkspaceItem } from './records.ts'

/** A saved item with what is in it; null for an answer that is none. */
export const loadItem = async (
  id: number,
  signal?: AbortSignal,
): Promise<CreativeWorkspaceItem | null> =>
  readItem(await creativesApi(path`workspace/${id}`, null, { ...(signal && { signal }) }))
