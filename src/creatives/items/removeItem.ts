import { uuid } from '../../lib/ids.ts'
import { creativesApi } from '../api.ts'
import { createRequestIds } from '../requestIds.ts'
import type { CreativeWorkspaceItem } from './records.ts'
import { hideItem } from './shownItems.ts'

type Removed = Pick<CreativeWorkspaceItem, 'id' | 'kind' | 'revision'>

const removals = new Set<Promise<void>>()

/** For what may be made of the same again: sooner it would be the item that is just being removed. */
export const removalsEnded = (): Promise<unknown> => Promise.allSettled(removals)

/** Removes a saved item for good. What it was made from may be made into one again. */
export async function removeItem(
  item: Removed,
  scope: string,
  request = creativesApi,
): Promise<void> {
  const removal = remove(item, scope, request)
  removals.add(removal)
  try {
    await removal
  } finally {
    removals.delete(removal)
  }
}

async function remove({ id, kind, revision }: Removed, scope: string, request = creativesApi) {
  const json = { id, kind, expected_revision: revision, delete: true, client_request_id: uuid() }
  await request('workspace', json, { goneIsDone: true })
  createRequestIds(scope).releaseItem(id)
  hideItem(id)
}
