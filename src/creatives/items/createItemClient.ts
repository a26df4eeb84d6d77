import { isObjectWithFields, toObjectOrEmpty } from '../../lib/read.ts'
import type { CreativesRequest } from '../api.ts'
import { readWorkspaceItem, type ItemKind, type SavedItem } from './records.ts'

export interface ItemClientOptions<Data> {
  kind: ItemKind
  /** Reads the stored data of an item and adds missing fields. */
  read: (data: object) => Data
  /** Error message if the service returns an invalid item. */
  unreadableMessage?: string
  /** Error message if the response to a save doesn't contain the item. */
  unsavedMessage?: string
  request: CreativesRequest
}

/** Creates functions that load and save items of one kind. */
export function createItemClient<Data extends object>({
  kind,
  read,
  unreadableMessage = 'This item could not be opened. Please try again.',
  unsavedMessage = 'The save could not be verified. Please try again.',
  request,
}: ItemClientOptions<Data>) {
  function readSavedItem(value: unknown, errorMessage: string): SavedItem<Data> {
    const item = readWorkspaceItem(value)
    if (!item?.data || !item.revision || item.kind !== kind) throw new Error(errorMessage)
    return { ...item, data: read(item.data) }
  }

  return {
    load: async (id: number) => readSavedItem(await request(`workspace/${id}`), unreadableMessage),
    /** Saves a new version of `previous`. Without it, creates a new item. */
    async save(data: Data, client_request_id: string, previous?: SavedItem<Data>) {
      const response = toObjectOrEmpty(
        await request('workspace', {
          kind,
          data,
          client_request_id,
          ...(previous && { id: previous.id, expected_revision: previous.revision }),
        }),
      )
      // The response may contain only the fields that the service has set, such as the revision. Take
      // the others from the previous version and from the request.
      const savedItem = {
        ...previous,
        // The name may have changed. If the response doesn't contain it, it is read from the data.
        name: null,
        kind,
        ...response,
        data: isObjectWithFields(response['data']) ? response['data'] : data,
      }
      return readSavedItem(savedItem, unsavedMessage)
    },
  }
}
