import type { ChatThread } from '../../chat/index.ts'
import { alertUser } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'

/**
 * Opens the dialog for sharing a conversation. Only its owner can do that, and a project's
 * conversations are already shared with the members.
 */
export function openShareThread({ account, dialogs, menus }: App, thread: ChatThread): void {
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
