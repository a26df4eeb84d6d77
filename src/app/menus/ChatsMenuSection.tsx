import { FolderKanban } from 'lucide-react'
import { memo, useState, type UIEvent } from 'react'
import type { ChatThread } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { openThread } from '../panels/showChatAndNavigate.ts'
import { useApp } from '../state/useApp.ts'
import { ImportSourceBadge } from '../views/ImportSourceBadge.tsx'
import { ThreadMenu } from '../views/ThreadMenu.tsx'
import { MenuListStatus } from './MenuListStatus.tsx'
import { MenuRow } from './MenuEntry.tsx'
import { MenuSection } from './MenuSection.tsx'

/** Number of conversations to render at first, and to add when the user scrolls near the end. */
const RENDER_STEP = 50

/**
 * Lists the user's own conversations. Those shared by others are listed in the projects section.
 */
export function ChatsMenuSection() {
  const { chat } = useApp()
  const threads = useStore(chat.threads, (state) => state.threads.filter(isOwnOrProjectThread))
  const status = useStore(chat.threads, (state) => state.status)
  const current = useStore(chat, ({ threadId }) => threadId)
  const [renderedCount, setRenderedCount] = useState(RENDER_STEP)
  const handleScroll = ({ currentTarget: box }: UIEvent<HTMLElement>) => {
    const isNearEnd = box.scrollHeight - box.scrollTop < 3 * box.clientHeight
    if (isNearEnd && renderedCount < threads.length) setRenderedCount(renderedCount + RENDER_STEP)
  }
  const hasLoaded = threads.length > 0 || status === 'loaded'
  return (
    <MenuSection id="left-archive" title={hasLoaded ? `MY CHATS (${threads.length})` : 'MY CHATS'}>
      {threads.length === 0 && (
        <MenuListStatus
          status={status}
          emptyMessage="No conversations yet"
          errorMessage="Your conversations could not be loaded."
          onRetry={chat.threads.load}
        />
      )}
      <div className="qv-menu-chats" onScroll={handleScroll}>
        {threads.slice(0, renderedCount).map((thread) => (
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
      record={`thread ${thread.id}`}
      icon={getThreadIcon(thread)}
      isCurrent={isCurrent}
      onClick={() => openThread(app, thread.id)}
      endContent={
        <>
          <ImportSourceBadge source={thread.source} />
          {isCurrent && <UiIcon name="check" />}
        </>
      }
      // Only show the menu to the owner of a conversation. Project members see each other's
      // conversations, but can't rename, move or delete them.
      actions={
        thread.is_owner !== false && <ThreadMenu thread={thread} canShare={!thread.project_id} />
      }
    >
      {thread.title || 'Untitled Thread'}
    </MenuRow>
  )
})

const isOwnOrProjectThread = ({ share_kind }: ChatThread) => share_kind !== 'direct'

function getThreadIcon({ project_id, folder_id }: ChatThread) {
  if (project_id) return <FolderKanban />
  return folder_id ? 'folder' : 'chat'
}
