import { FolderKanban } from 'lucide-react'
import { memo } from 'react'
import type { ChatThread } from '../../chat/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { SourceBadge } from '../views/SourceBadge.tsx'
import { ThreadMenu } from '../views/ThreadMenu.tsx'
import { MenuRow } from './MenuEntry.tsx'
import { MenuSection } from './MenuSection.tsx'
import { openThread } from './openThread.ts'

/** The user's own conversations; those of others stand among the projects. */
export function ChatsSection() {
  const { chat } = useApp()
  const threads = useStore(chat.threads, (state) => state.threads.filter(isOwn))
  const current = useStore(chat, ({ threadId }) => threadId)
  return (
    <MenuSection id="left-archive" title={`MY CHATS (${threads.length})`}>
      {threads.length === 0 && <p className="qv-menu-note">No conversations yet</p>}
      <div className="qv-menu-chats">
        {threads.map((thread) => (
          <Chat key={thread.id} thread={thread} isCurrent={thread.id === current} />
        ))}
      </div>
    </MenuSection>
  )
}

interface ChatProps {
  thread: ChatThread
  isCurrent: boolean
}

const Chat = memo(function Chat({ thread, isCurrent }: ChatProps) {
  const app = useApp()
  return (
    <MenuRow
      icon={iconOf(thread)}
      isCurrent={isCurrent}
      onClick={() => openThread(app, thread.id)}
      end={
        <>
          <SourceBadge source={thread.source} />
          {isCurrent && <UiIcon name="check" />}
        </>
      }
      actions={<ThreadMenu thread={thread} canShare={!thread.project_id} />}
    >
      {thread.title || 'Untitled Thread'}
    </MenuRow>
  )
})

const isOwn = ({ share_kind }: ChatThread) => share_kind !== 'direct'

function iconOf({ project_id, folder_id }: ChatThread) {
  if (project_id) return <FolderKanban />
  return folder_id ? 'folder' : 'chat'
}
