import { createUuid } from '../../lib/ids.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { creativesApi } from '../api.ts'
import { createRequestIdStore } from '../requestIds.ts'
import type { CreativeWorkspaceItem } from './records.ts'
import { removeFromItemLists } from './itemListUpdates.ts'

/**
 * Permanently deletes a saved item. If it was created from something else, such as a template from
 * a design, saving that design as a template again then creates a new item.
 */
export async function removeWorkspaceItem(
  { id, kind, revision }: Pick<CreativeWorkspaceItem, 'id' | 'kind' | 'revision'>,
  scope: string,
  request = creativesApi,
): Promise<void> {
  const json = {
    id,
    kind,
    expected_revision: revision,
    delete: true,
    client_request_id: createUuid(),
  }
  // Release the stored request ids before the response arrives, because the user may save the same
  // item again by then.
  const restoreRequestIds = createRequestIdStore(scope).releaseItem(id)
  try {
    await request('workspace', json, { treats404AsSuccess: true })
  } catch (failure) {
    if (!canFailedRequestStillComplete(failure)) restoreRequestIds()
    throw failure
  }
  removeFromItemLists(id)
}
