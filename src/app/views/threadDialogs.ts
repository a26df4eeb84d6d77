import type { ChatThread } from '../../chat/index.ts'
import { alertUser } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'

/** Asks where a conversation should go, out of the folders and projects that there are now. */
export async function openMoveThreadDialog({ chat, dialogs }: App, threadId: number) {
  await chat.loadFolders()
  await chat.loadProjects()
  dialogs.show({ name: 'move_thread', threadId })
}

/** Only its owner decides who else reads a conversation; in a project its members do. */
export function openShareThread({ account, dialogs, menus }: App, thread: ChatThread) {
  const { id, title, user_id: owner, project_id: project } = thread
  if (owner && owner !== account.getState().user?.id)
    return alertUser('Only the conversation owner can manage who it is shared with.')
  if (project)
    return alertUser(
      'This conversation is already shared through its Project. Manage access from the Project membership instead.',
    )
  menus.close()
  dialogs.show({ name: 'share_thread', threadId: id, title: title || 'Untitled conversation' })
}
