import { alertAfterTyping, confirmAction, promptUser } from '../../../kit/page/browserDialogs.ts'
import { isNotFoundError, RequestError } from '../../../lib/http.ts'
import { flag, object } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { ChatStore, ThreadDestination, ThreadActions } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { replaceTitleMessage } from '../history/title.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { showThreadProject } from './projects.ts'
import { readSearchResults } from './readThreads.ts'
import {
  changeThreadInAllLists,
  removeThreadFromAllLists,
  removeThreadFromFolderAndProject,
} from './threadLists.ts'
import { isSharedThread } from './threads.ts'

interface ThreadMove {
  threadId: number
  to: ThreadDestination
}

type EngineActions = Pick<ChatStore, 'startNew' | 'loadFolders' | 'loadProjects'>

/** Actions for a conversation in a list, whether it's open or not. */
export function createThreadActions(
  conversation: Conversation,
  engine: EngineActions,
): ThreadActions {
  const { getState, setState, threads } = conversation
  const isOpen = (threadId: number) => getState().threadId === threadId

  /** Updates the app after a conversation was deleted. */
  async function forgetThread(threadId: number): Promise<void> {
    removeThreadFromAllLists(conversation, threadId)
    if (isOpen(threadId)) {
      conversation.switchTo(null)
      if (getState().view !== 'project') setState({ project: null })
    }
    await threads.load()
  }

  /** The user's last move of a conversation to a folder or project. */
  let lastMove: ThreadMove | null = null

  async function reloadAndShowThreadMovedAlert(move: ThreadMove) {
    await Promise.all([threads.load(), engine.loadFolders(), engine.loadProjects()])
    // If the user has quickly moved the same conversation again, only confirm the last move.
    const wasMovedAgain = lastMove !== move && lastMove?.threadId === move.threadId
    if (wasMovedAgain) return
    alertAfterTyping(`Thread moved to ${getMoveDestinationName(conversation, move.to)}`)
  }

  return {
    forgetThread,

    searchThreads: (text) =>
      sendRequest('/api/threads/search', {
        query: { q: text, current_thread_id: getState().threadId },
        timeoutMs: 15_000,
        read: readSearchResults,
      }),

    async renameThread(threadId, title) {
      const newTitle = promptUser('Enter a new name for this thread:', title)?.trim()
      if (!newTitle) return
      const changes = { title: newTitle }
      changeThreadInAllLists(conversation, threadId, changes)
      const isSaved = await sendThreadUpdate(conversation, threadId, 'rename', changes, RENAMING)
      // Apply the new name again, because a list that was requested before the change may have
      // restored the old one. If the request has failed, restore the old name.
      changeThreadInAllLists(conversation, threadId, isSaved ? changes : { title: title ?? '' })
      if (isSaved && isOpen(threadId))
        setState({ messages: replaceTitleMessage(getState().messages, newTitle) })
      await threads.load()
    },

    async moveThread(threadId, to) {
      const { folderId = null, projectId = null } = to
      const changes = { folder_id: folderId, project_id: projectId }
      const move = { threadId, to }
      lastMove = move
      if (!(await sendThreadUpdate(conversation, threadId, 'move', changes, MOVING))) return false
      changeThreadInAllLists(conversation, threadId, changes)
      const { view, openFolder, project } = getState()
      const hasLeftOpenFolder = view === 'folder' && folderId !== openFolder?.folder.id
      const hasLeftOpenProject = view === 'project' && projectId !== project?.project.id
      if (hasLeftOpenFolder || hasLeftOpenProject)
        removeThreadFromFolderAndProject(conversation, threadId)
      if (view === 'chat' && isOpen(threadId))
        void showThreadProject(conversation, projectId, conversation.createVisitCheck())
      void reloadAndShowThreadMovedAlert(move)
      return true
    },

    async leaveSharedThread({ id, title }, runWithLoadingState) {
      const name = title || 'Untitled conversation'
      if (!confirmAction(`Leave the shared conversation “${name}”?`)) return
      await runWithLoadingState(async () => {
        try {
          await sendRequest(path`/api/chat/threads/${id}/shares/me`, {
            method: 'DELETE',
            errorMessageSources: ['error'],
            fallbackMessage: 'The shared conversation could not be left.',
          })
        } catch (error) {
          return alertAfterTyping(error instanceof RequestError ? error.message : NOT_LEFT)
        }
        removeThreadFromAllLists(conversation, id)
        if (isOpen(id)) engine.startNew()
        await threads.load()
      })
    },

    async deleteThread(thread, runWithLoadingState = (work) => work()) {
      const threadId = thread.id
      const question = isSharedThread(thread)
        ? `${DELETE_THREAD}\n\n${DELETE_SHARED}`
        : DELETE_THREAD
      if (!confirmAction(question)) return false
      let isGone = false
      await runWithLoadingState(async () => {
        isGone = await sendThreadUpdate(conversation, threadId, 'delete', undefined, DELETING)
        if (isGone) await forgetThread(threadId)
      })
      return isGone
    },
  }
}

interface ErrorTexts {
  refused: string
  failed: string
}

const RENAMING: ErrorTexts = { refused: 'Rename failed.', failed: 'Error renaming thread.' }
const MOVING: ErrorTexts = { refused: 'Move failed.', failed: 'Error moving thread.' }
const DELETING: ErrorTexts = { refused: 'Delete failed.', failed: 'Error deleting thread.' }
const DELETE_THREAD =
  'Are you sure you want to delete this thread? It will disappear from the list, but memory will remain.'
const DELETE_SHARED = 'Anyone it’s shared with may lose access, too.'
const NOT_LEFT = 'The shared conversation could not be left. Nothing was changed.'

async function sendThreadUpdate(
  { threads }: Conversation,
  threadId: number,
  action: string,
  json: unknown,
  errorTexts: ErrorTexts,
) {
  try {
    const address = path`/api/chat/threads/${threadId}/${action}`
    const { success } = await sendRequest(address, {
      method: 'PUT',
      json,
      read: object({ success: flag }),
    })
    if (!success) alertAfterTyping(errorTexts.refused)
    return success
  } catch (error) {
    alertAfterTyping(getSessionErrorMessage(error, errorTexts.failed))
    if (isNotFoundError(error)) void threads.load()
    return false
  }
}

function getMoveDestinationName(
  { getState }: Conversation,
  { folderId, projectId }: ThreadDestination,
): string {
  const { folders, projects } = getState()
  const formatQuotedName = (name: string | undefined) => (name ? ` "${name}"` : '')
  if (folderId)
    return `folder${formatQuotedName(folders.find(({ id }) => id === folderId)?.folder_name)}`
  if (projectId)
    return `project${formatQuotedName(projects.find(({ id }) => id === projectId)?.project_name)}`
  return 'unfiled'
}
