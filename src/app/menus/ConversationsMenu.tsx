import { Plus } from 'lucide-react'
import { useEffect } from 'react'
import type { ChatThread } from '../../chat/index.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { MenuEntry } from './MenuEntry.tsx'
import { MenuFrame } from './MenuFrame.tsx'
import { MenuSection } from './MenuSection.tsx'

/** The way back to earlier conversations, and to a new one. */
export function ConversationsMenu() {
  const { chat, menus } = useApp()
  const isOpen = useStore(menus, ({ open }) => open === 'conversations')
  const threads = useStore(chat.threads, (state) => state.threads.filter(isOwn))
  const openThread = useStore(chat, ({ threadId }) => threadId)
  useEffect(() => {
    if (isOpen) void chat.threads.load()
  }, [isOpen, chat])

  const goTo = (show: () => unknown) => () => {
    menus.close()
    void show()
  }
  return (
    <MenuFrame
      menu="conversations"
      id="qv-left-menu"
      label="Conversations"
      toggleId="qv-left-toggle"
    >
      <MenuEntry icon={<Plus />} onClick={goTo(() => chat.startNew('chat'))}>
        <strong>New Chat</strong>
      </MenuEntry>
      <MenuSection id="left-archive" title={`MY CHATS (${threads.length})`}>
        {threads.length === 0 && <p className="qv-menu-empty">No conversations yet</p>}
        <div className="qv-menu-chats">
          {threads.map(({ id, title }) => (
            <MenuEntry
              key={id}
              icon="chat"
              isCurrent={id === openThread}
              onClick={goTo(() => chat.open(id))}
            >
              {title || 'Untitled Thread'}
            </MenuEntry>
          ))}
        </div>
      </MenuSection>
    </MenuFrame>
  )
}

const isOwn = ({ share_kind }: ChatThread) => share_kind !== 'direct'
