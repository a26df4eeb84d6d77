import { alertAfterTyping, alertUser, confirmAction } from '../../../kit/page/browserDialogs.ts'
import { isNotFoundError, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { OpenFolder, FoldersAndProjects } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { returnUndeliveredToComposer } from '../sending/returnUndeliveredToComposer.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { createListLoader } from './createListLoader.ts'
import { loadProject, loadProjectFiles } from './projects.ts'
import { getRecordOrThrow, readFolder, readThreads } from './readThreads.ts'

const idempotentRequest = createIdempotentClient(sendRequest)

/** Changes after leaving the page of a project: the next conversation no longer belongs to it. */
const NO_PROJECT = { project: null, newThreadDestination: {} }

/**
 * Manages the lists of folders and projects, and the folder or project whose page is displayed
 * instead of the conversation.
 */
export function createFolderAndProjectActions(
  conversation: Conversation,
): FoldersAndProjects & { refreshFolders(): Promise<void> } {
  const { getState, setState } = conversation
  const loadFolders = createListLoader(conversation, 'folders')
  const loadProjects = createListLoader(conversation, 'projects')
  const folderRefreshes = createLatestRequestTracker()

  /**
   * Loads the page of a folder or project and displays it, unless the user has opened something else
   * in the meantime.
   */
  async function loadAndShowPage<Page>(
    kind: 'folder' | 'project',
    load: () => Promise<Page>,
    show: (page: Page) => void,
  ) {
    const isNewest = conversation.viewLoads.start()
    const isSameVisit = conversation.createVisitCheck()
    setState({ loadingPage: kind })
    try {
      const page = await load()
      // `isSameVisit` is false if the user has opened another conversation.
      if (isNewest() && isSameVisit()) show(page)
    } catch (error) {
      console.error(`Error loading ${kind}:`, error)
      if (isNewest() && isSameVisit())
        alertUser(getSessionErrorMessage(error, `Error loading ${kind}`))
    } finally {
      if (isNewest()) setState({ loadingPage: null })
    }
  }

  const loadFolderPage = async (folderId: number): Promise<OpenFolder> => {
    const { folder, threads } = await sendRequest(path`/api/folders/${folderId}/threads`)
    return { folder: getRecordOrThrow(readFolder(folder)), threads: readThreads(threads) }
  }

  return {
    loadFolders,
    loadProjects,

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
      if (!folders.some((folder) => folder.id === id)) return conversation.showChat()
      try {
        const reloadedFolder = await loadFolderPage(id)
        if (isNewest() && getState().openFolder?.folder.id === id)
          setState({ openFolder: reloadedFolder })
      } catch (error) {
        console.error('Folder refresh failed:', error)
      }
    },

    openFolderView: (folderId) =>
      loadAndShowPage(
        'folder',
        () => loadFolderPage(folderId),
        (openFolder) => {
          const wasProjectOpen = getState().view === 'project'
          setState({ view: 'folder', openFolder, ...(wasProjectOpen && NO_PROJECT) })
        },
      ),

    openProjectView: (projectId) =>
      loadAndShowPage(
        'project',
        () => loadProject(projectId),
        (project) => {
          conversation.switchTo(null)
          // Until the user leaves this page, new conversations belong to the project.
          setState({
            view: 'project',
            openFolder: null,
            project,
            newThreadDestination: { projectId },
          })
          void loadProjectFiles(conversation, project)
        },
      ),

    closeView() {
      if (getState().view !== 'project') return conversation.showChat()
      // Show a new conversation, because the previous one was closed when the project was opened.
      conversation.showChat(NO_PROJECT)
      returnUndeliveredToComposer(conversation, null)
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

    async deleteFolder(folderId, runWithLoadingState = (work) => work()) {
      if (!confirmAction(DELETE_FOLDER)) return
      await runWithLoadingState(async () => {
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
      })
    },
  }
}

const DELETE_FOLDER =
  'Delete this folder? Conversations will move to Unfiled. Conversations and Plans are kept; their folder association is removed. Sharing is unchanged.'
