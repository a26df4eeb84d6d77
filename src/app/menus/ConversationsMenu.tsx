import { Plus } from 'lucide-react'
import { useEffect } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { pollUntilStopped } from '../../lib/poll.ts'
import { showChatAndNavigate } from '../panels/showChatAndNavigate.ts'
import { useApp } from '../state/useApp.ts'
import { ChatsMenuSection } from './ChatsMenuSection.tsx'
import { FoldersSection } from './FoldersSection.tsx'
import { MenuEntry } from './MenuEntry.tsx'
import { ProjectsSection } from './ProjectsSection.tsx'
import { ThreadSearch } from './ThreadSearch.tsx'

/** Menu for opening earlier conversations or starting a new one. */
export function ConversationsMenu() {
  const app = useApp()
  const { chat, menus } = app
  const isOpen = useStore(menus, ({ open }) => open === 'conversations')
  useEffect(() => {
    if (!isOpen) return undefined
    void chat.loadFolders()
    void chat.loadProjects()
    return pollUntilStopped(chat.threads.load, { everyMs: 30_000 })
  }, [isOpen, chat])

  const startNewChat = () => showChatAndNavigate(app, () => chat.startNew('chat'))
  return (
    <>
      <ThreadSearch />
      <MenuEntry icon={<Plus />} onClick={startNewChat}>
        <strong>New Chat</strong>
      </MenuEntry>
      <ChatsMenuSection />
      <FoldersSection />
      <ProjectsSection />
    </>
  )
}
