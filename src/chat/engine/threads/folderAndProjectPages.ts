import { alertUser } from '../../../kit/page/browserDialogs.ts'
import { path } from '../../../lib/urls.ts'
import type { FoldersAndProjects, OpenFolder } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { returnUndeliveredToComposer } from '../sending/returnUndeliveredToComposer.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { loadProject, loadProjectFiles } from './projects.ts'
import { getRecordOrThrow, readFolder, readThreads } from './readThreads.ts'

type PageActions = Pick<FoldersAndProjects, 'openFolderView' | 'openProjectView' | 'closeView'>

/** Changes after leaving the page of a project: the next conversation no longer belongs to it. */
const NO_PROJECT = { project: null, newThreadDestination: {} }

/** Opens and closes the page of a folder or project, which replaces the conversation. */
export function createFolderAndProjectPageActions(conversation: Conversation): PageActions {
  const { getState, setState } = conversation
  return {
    openFolderView: (folderId) =>
      loadAndShowPage(
        conversation,
        'folder',
        () => loadOpenFolder(folderId),
        (openFolder) => {
          const wasProjectOpen = getState().view === 'project'
          setState({ view: 'folder', openFolder, ...(wasProjectOpen && NO_PROJECT) })
        },
      ),

    openProjectView: (projectId) =>
      loadAndShowPage(
        conversation,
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
  }
}

/** Loads a page and shows it, unless the user has opened something else in the meantime. */
async function loadAndShowPage<Page>(
  conversation: Conversation,
  kind: 'folder' | 'project',
  loadPage: () => Promise<Page>,
  show: (page: Page) => void,
): Promise<void> {
  const isNewest = conversation.viewLoads.start()
  const isSameVisit = conversation.createVisitCheck()
  const isStillNeeded = () => isNewest() && isSameVisit()
  conversation.setState({ loadingPage: kind })
  try {
    const page = await loadPage()
    if (isStillNeeded()) show(page)
  } catch (error) {
    console.error(`Error loading ${kind}:`, error)
    if (isStillNeeded()) alertUser(getSessionErrorMessage(error, `Error loading ${kind}`))
  } finally {
    if (isNewest()) conversation.setState({ loadingPage: null })
  }
}

/** Loads a folder with its conversations. */
export async function loadOpenFolder(folderId: number): Promise<OpenFolder> {
  const { folder, threads } = await sendRequest(path`/api/folders/${folderId}/threads`)
  return { folder: getRecordOrThrow(readFolder(folder)), threads: readThreads(threads) }
}
