import { FolderPlus } from 'lucide-react'
import { useActionRunner, useStore } from '../../kit/data/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { showChatAndNavigate } from '../panels/showChatAndNavigate.ts'
import { useApp } from '../state/useApp.ts'
import { HeaderAction } from './HeaderAction.tsx'
import { MenuListStatus } from './MenuListStatus.tsx'
import { MenuRow } from './MenuEntry.tsx'
import { MenuSection } from './MenuSection.tsx'

export function FoldersSection() {
  const app = useApp()
  const { chat, dialogs } = app
  const { run, isBusy } = useActionRunner()
  const folders = useStore(chat, (state) => state.folders)
  const status = useStore(chat, ({ listStatuses: lists }) => lists.folders)
  const openFolder = (folderId: number) =>
    showChatAndNavigate(app, () => void chat.openFolderView(folderId))
  return (
    <MenuSection
      id="left-folders"
      title={folders.length > 0 ? `MY FOLDERS (${folders.length})` : 'MY FOLDERS'}
      headerRight={
        <HeaderAction
          icon={<FolderPlus />}
          label="New"
          title="New Folder"
          onClick={() => dialogs.show({ name: 'new_folder' })}
        />
      }
    >
      {folders.length === 0 && (
        <MenuListStatus
          status={status}
          emptyMessage="No folders yet"
          errorMessage="Your folders could not be loaded."
          onRetry={chat.loadFolders}
        />
      )}
      {folders.map(({ id, folder_name: name, thread_count: count = 0 }) => (
        <MenuRow
          key={id}
          record={`folder ${id}`}
          icon="folder"
          onClick={() => openFolder(id)}
          actions={
            <IconButton
              icon="close"
              label={`Delete folder ${name}`}
              title="Delete folder"
              busy={isBusy(String(id))}
              hidesRow
              onClick={() =>
                void chat.deleteFolder(id, (deleteConfirmed) => run(String(id), deleteConfirmed))
              }
            />
          }
        >
          {count > 0 ? `${name} (${count})` : name}
        </MenuRow>
      ))}
    </MenuSection>
  )
}
