import { alertAfterTyping, confirmAction } from '../../../kit/page/browserDialogs.ts'
import { isNotFoundError, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { FoldersAndProjects } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { createListLoader } from './createListLoader.ts'
import { createFolderAndProjectPageActions, loadOpenFolder } from './folderAndProjectPages.ts'
import { getRecordOrThrow, readFolder } from './readThreads.ts'

const idempotentRequest = createIdempotentClient(sendRequest)

/** Manages the lists of folders and projects, and their pages. */
export function createFolderAndProjectActions(
  conversation: Conversation,
): FoldersAndProjects & { refreshFolders(): Promise<void> } {
  const { getState, setState } = conversation
  const loadFolders = createListLoader(conversation, 'folders')
  const folderRefreshes = createLatestRequestTracker()

  async function deleteConfirmedFolder(folderId: number) {
    try {
      await sendRequest(path`/api/folders/${folderId}`, { method: 'DELETE' })
      const { openFolder, newThreadDestination, folders } = getState()
      if (openFolder?.folder.id === folderId) conversation.showChat()
      if (newThreadDestination.folderId === folderId) setState({ newThreadDestination: {} })
      setState({ folders: folders.filter(({ id }) => id !== folderId) })
      await loadFolders()
    } catch (error) {
      console.error('Error deleting folder:', error)
      alertAfterTyping(getSessionErrorMessage(error, 'Error deleting folder'))
      if (isNotFoundError(error)) void loadFolders()
    }
  }

  return {
    ...createFolderAndProjectPageActions(conversation),
    loadFolders,
    loadProjects: createListLoader(conversation, 'projects'),

    async createFolder(name) {
      const { folder } = await idempotentRequest.create('/api/folders', {
        ...getDefaultErrorMessageOptions('Error creating folder'),
        json: { name },
        isSuccess: ({ success }) => success,
      })
      const createdFolder = getRecordOrThrow(readFolder(folder))
      setState(({ folders }) => ({ folders: [...folders, createdFolder] }))
      await loadFolders()
    },

    async deleteFolder(folderId, runWithLoadingState) {
      if (!confirmAction(DELETE_FOLDER)) return
      await runWithLoadingState(() => deleteConfirmedFolder(folderId))
    },

    /**
     * Reloads the list of folders and the open folder after a panel or the assistant has changed
     * them.
     */
    async refreshFolders() {
      void conversation.threads.load()
      const isNewest = folderRefreshes.start()
      const folders = await loadFolders()
      const { openFolder, listStatuses } = getState()
      if (!openFolder || !isNewest() || listStatuses.folders !== 'loaded') return
      const { id } = openFolder.folder
      const wasDeleted = !folders.some((folder) => folder.id === id)
      if (wasDeleted) return conversation.showChat()
      try {
        const reloadedFolder = await loadOpenFolder(id)
        const isStillOpen = getState().openFolder?.folder.id === id
        if (isNewest() && isStillOpen) setState({ openFolder: reloadedFolder })
      } catch (error) {
        console.error('Folder refresh failed:', error)
      }
    },
  }
}

const DELETE_FOLDER =
  'Delete this folder? Conversations will move to Unfiled. Conversations and Plans are kept; their folder association is removed. Sharing is unchanged.'
