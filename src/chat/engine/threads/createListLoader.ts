import { list } from '../../../lib/read.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import type { ChatState, ListStatus } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { sendRequest } from '../service.ts'
import { readFolder, readProject } from './readThreads.ts'

const LIST_READERS = { folders: list(readFolder), projects: list(readProject) }

/**
 * Returns a function that loads the list of folders or projects. If loading fails, the previous list
 * is kept, because an empty one would look as if everything was deleted.
 */
export function createListLoader<Name extends 'folders' | 'projects'>(
  conversation: Conversation,
  listName: Name,
) {
  const loads = createLatestRequestTracker()
  const setListStatus = (status: ListStatus, changes: Partial<ChatState> = {}) =>
    conversation.setState(({ listStatuses }) => ({
      ...changes,
      listStatuses: { ...listStatuses, [listName]: status },
    }))
  return async (): Promise<ChatState[Name]> => {
    const isNewest = loads.start()
    try {
      const response = await sendRequest(`/api/${listName}`, { timeoutMs: 15_000 })
      if (isNewest())
        setListStatus('loaded', { [listName]: LIST_READERS[listName](response[listName]) })
    } catch (error) {
      console.warn(`${listName === 'folders' ? 'Folder' : 'Project'} list loading failed:`, error)
      if (isNewest()) setListStatus('failed')
    }
    return conversation.getState()[listName]
  }
}
