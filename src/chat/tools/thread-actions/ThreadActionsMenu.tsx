import { Ellipsis, Trash2, Users } from 'lucide-react'
import { IconButton, Menu } from '../../../kit/ui/index.ts'

interface ThreadActionsMenuProps {
  threadTitle: string
  onRename: () => void
  onMove: () => void
  onShare?: () => void
  onDelete: () => void
}

/** What can be done with one conversation, behind three dots. */
export function ThreadActionsMenu(props: ThreadActionsMenuProps) {
  const { threadTitle, onRename, onMove, onShare, onDelete } = props
  return (
    <Menu
      label="Thread actions"
      trigger={(trigger) => (
        <IconButton
          {...trigger}
          icon={<Ellipsis />}
          label={`Actions for ${threadTitle}`}
          title="Thread actions"
        />
      )}
      items={[
        { label: 'Rename', icon: 'edit', onSelect: onRename },
        { label: 'Move Thread', icon: 'folder', onSelect: onMove },
        onShare && { label: 'Share this thread', icon: <Users />, onSelect: onShare },
        'line',
        { label: 'Delete Thread', icon: <Trash2 />, tone: 'danger', onSelect: onDelete },
      ]}
    />
  )
}
