import { uuid } from '../../lib/ids.ts'
import { mayStillCome } from '../../lib/retryIds.ts'
import { creativesApi } from '../api.ts'
import { createRequestIds } from '../requestIds.ts'
import type { CreativeWorkspaceItem } from './records.ts'
import { hideItem } from './shownItems.ts'

/** Removes a saved item for good. What it was made from may be made into one again. */
export async function removeItem(
  { id, kind, revision }: Pick<CreativeWorkspaceItem, 'id' | 'kind' | 'revision'>,
  scope: string,
  request = creativesApi,
): Promise<void> {
  const json = { id, kind, expected_revision: revision, delete: true, client_request_id: uuid() }
  // Not only with the answer: it may be made again before that.
  const keep = createRequestIds(scope).releaseItem(id)
  try {
    await request('workspace', json, { goneIsDone: true })
  } catch (failure) {
    if (!mayStillCome(failure)) keep()
    throw failure
  }
  hideItem(id)
}
