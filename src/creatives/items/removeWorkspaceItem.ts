import { createUuid } from '../../lib/ids.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { creativesApi } from '../api.ts'
import { createRequestIdStore } from '../requestIds.ts'
import type { CreativeWorkspaceItem } from './records.ts'
import { removeFromItemLists } from './itemListUpdates.ts'

/**
 * Permanently deletes a saved item, such as a template that was created from a design. Also
 * releases the stored request IDs, so that saving the same design as a template again creates a new
 * item.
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
  // Release the request IDs that are stored for this item, so that saving it again creates a new
  // item. Don't wait for the response, because the user may already save it again before that.
  const restoreRequestIds = createRequestIdStore(scope).releaseItem(id)
  try {
    await request('workspace', json, { treats404AsSuccess: true })
  } catch (failure) {
    if (!canFailedRequestStillComplete(failure)) restoreRequestIds()
    throw failure
  }
  removeFromItemLists(id)
}
