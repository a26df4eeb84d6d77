import { Plus } from 'lucide-react'
import { useStore } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { Button, EmptyState } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import { PageWithBackLink } from './PageWithBackLink.tsx'
import { ThreadList } from './ThreadList.tsx'

export function FolderPage() {
  const { chat } = useApp()
  const currentFolder = useStore(chat, (state) => state.openFolder)
  if (!currentFolder) return null
  const { folder, threads } = currentFolder
  return (
    <PageWithBackLink>
      <header className="qv-place-header">
        <UiIcon name="folder" />
        <h1>{folder.folder_name}</h1>
        <Button
          icon={<Plus />}
          title="New Chat"
          aria-label="New Chat"
          onClick={() => chat.startNew('dashboard', { folderId: folder.id })}
        >
          <span className="qv-new-label">New Chat</span>
        </Button>
      </header>
      {threads.length > 0 ? (
        <ThreadList threads={threads} canShare />
      ) : (
        <EmptyState
          icon="chat"
          title="No conversations in this folder yet."
          text="Start a new chat or move existing threads here."
        />
      )}
    </PageWithBackLink>
  )
}
