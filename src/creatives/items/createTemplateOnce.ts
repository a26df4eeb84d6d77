import { emitResourceChanged } from '../../kit/context/index.ts'
import { creativesApi } from '../api.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { readWorkspaceItem } from './records.ts'
import { showItemInLists } from './itemListUpdates.ts'

/**
 * Saves `data` as a design template. `slot` and `source` identify what the template was made from:
 * saving the same source again returns the same template, until it is deleted.
 */
export async function createTemplateOnce(
  scope: string,
  slot: string,
  source: object | null,
  data: object,
): Promise<void> {
  await createRequestIdStore(scope).send(
    slot,
    source,
    async (client_request_id) => {
      const template = { kind: 'template', data }
      const answer = await creativesApi(
        'workspace',
        { ...template, client_request_id },
        { takesLong: true },
      )
      const item = readWorkspaceItem({ ...template, ...answer })
      if (!item) throw new Error('No saved template was verified.')
      showItemInLists(item)
      return item.id
    },
    (item) => ({ item }),
  )
  emitResourceChanged(['creatives'])
}
