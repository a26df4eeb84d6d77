import { alertAfterTyping, alertUser, confirmAction } from '../../../kit/page/browserDialogs.ts'
import { isNotFoundError, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { ChatState, ListStatus, OpenFolder, FoldersAndProjects } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { loadProject, loadProjectFiles } from './projects.ts'
import { getRecordOrThrow, LIST_READERS, readFolder, readThreads } from './readThreads.ts'

const idempotentRequest = createIdempotentClient(sendRequest)

/**
 * Manages the lists of folders and projects, and the folder or project whose page is displayed
 * instead of the conversation.
 */
export function createFolderAndProjectActions(
  conversation: Conversation,
): FoldersAndProjects & { refreshFolders(): Promise<void> } {
  const { getState, setState } = conversation
  const loadFolders = createFolderOrProjectLoader(conversation, 'folders')
  const loadProjects = createFolderOrProjectLoader(conversation, 'projects')
  const folderRefreshes = createLatestRequestTracker()

  /** Displays the page that `load` has loaded, unless the user has moved on in the meantime. */
  async function loadAndShowFolderOrProject<Found>(
    kind: 'folder' | 'project',
    load: () => Promise<Found>,
    show: (found: Found) => void,
  ) {
    const isNewest = conversation.viewLoads.start()
    const isSameVisit = conversation.createVisitCheck()
    setState({ loadingPage: kind })
    try {
      const found = await load()
      if (isNewest() && isSameVisit()) show(found)
    } catch (error) {
      console.error(`Error loading ${kind}:`, error)
      if (isNewest() && isSameVisit())
        alertUser(getSessionErrorMessage(error, `Error loading ${kind}`))
    } finally {
      if (isNewest()) setState({ loadingPage: null })
    }
  }

  const loadFolderWithThreads = async (folderId: number): Promise<OpenFolder> => {
    const { folder, threads } = await sendRequest(path`/api/folders/${folderId}/threads`)
    return { folder: getRecordOrThrow(readFolder(folder)), threads: readThreads(threads) }
  }

  return {
    loadFolders,
    loadProjects,

    /** Reloads the folders after a panel or the assistant has made changes to them. */
    async refreshFolders() {
      void conversation.threads.load()
      const isNewest = folderRefreshes.start()
      const folders = await loadFolders()
      const { folder: currentFolder, listStatuses } = getState()
      if (!currentFolder || !isNewest() || listStatuses.folders !== 'loaded') return
      const { id } = currentFolder.folder
      if (!folders.some((folder) => folder.id === id)) return conversation.showChat()
      try {
        const folder = await loadFolderWithThreads(id)
        if (isNewest() && getState().folder?.folder.id === id) setState({ folder })
      } catch (error) {
        console.error('Folder refresh failed:', error)
      }
    },

    openFolderView: (folderId) =>
      loadAndShowFolderOrProject(
        'folder',
        () => loadFolderWithThreads(folderId),
        (folder) =>
          setState({
            view: 'folder',
            folder,
            // If the page of a project was open, the next conversation no longer belongs to it.
            ...(getState().view === 'project' && { project: null, filing: {} }),
          }),
      ),

    openProjectView: (projectId) =>
      loadAndShowFolderOrProject(
        'project',
        () => loadProject(projectId),
        (project) => {
          conversation.switchTo(null)
          // Until the user leaves this page, new conversations belong to the project.
          setState({ view: 'project', folder: null, project, filing: { projectId } })
          void loadProjectFiles(conversation, project)
        },
      ),

    closeView() {
      if (getState().view !== 'project') return conversation.showChat()
      // Show a new conversation, because the previous one was closed when the project was opened.
      conversation.showChat({ project: null, filing: {} })
      conversation.returnUndeliveredToComposer(null)
    },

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

    async deleteFolder(folderId, runWork = (work) => work()) {
      if (!confirmAction(DELETE_FOLDER)) return
      await runWork(async () => {
        try {
          await sendRequest(path`/api/folders/${folderId}`, { method: 'DELETE' })
          const { folder, filing, folders } = getState()
          if (folder?.folder.id === folderId) conversation.showChat()
          if (filing.folderId === folderId) setState({ filing: {} })
          setState({ folders: folders.filter(({ id }) => id !== folderId) })
          await loadFolders()
        } catch (error) {
          console.error('Error deleting folder:', error)
          alertAfterTyping(getSessionErrorMessage(error, 'Error deleting folder'))
          if (isNotFoundError(error)) void loadFolders()
        }
      })
    },
  }
}

const DELETE_FOLDER =
  'Delete this folder? Conversations will move to Unfiled. Conversations and Plans are kept; their folder association is removed. Sharing is unchanged.'

/**
 * Returns a function that loads a list. If loading fails, the previous list is kept, because an
 * empty one would look as if everything was deleted.
 */
function createFolderOrProjectLoader<Name extends 'folders' | 'projects'>(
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
