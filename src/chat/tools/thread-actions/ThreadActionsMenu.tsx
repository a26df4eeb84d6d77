/*
 * Renders the menu button of a conversation and passes the user's choice on. Renaming, moving,
 * sharing and deleting go to the parent's callbacks; related work is opened here, through the chat
 * host.
 */
import { ArrowUpRight, Ellipsis, Trash2, Users } from 'lucide-react'
import { IconButton, Menu } from '../../../kit/ui/index.ts'
import { useChatHost } from '../../useChatState.tsx'

interface ThreadActionsMenuProps {
  threadId: number
  /**
   * Part of the button's label, so that screen reader users can tell the menus of several
   * conversations apart.
   */
  threadTitle: string
  onRename: () => void
  onMove: () => void
  /**
   * If it's missing, `items` holds undefined in place of the share entry.
   */
  onShare?: () => void
  onDelete: () => void
  /** Whether the conversation is being removed from the list. */
  isLeaving: boolean
}

/** Menu with the actions for a conversation. */
export function ThreadActionsMenu(props: ThreadActionsMenuProps) {
  const { threadId, threadTitle, onRename, onMove, onShare, onDelete, isLeaving } = props
  const host = useChatHost()
  return (
    <Menu
      label="Thread actions"
      closesOnScroll
      trigger={(trigger) => (
        <IconButton
          {...trigger}
          busy={isLeaving}
          hidesRow
          icon={<Ellipsis />}
          label={`Actions for ${threadTitle}`}
          title="Thread actions"
        />
      )}
      items={[
        { label: 'Rename', icon: 'edit', onSelect: onRename },
        { label: 'Move Thread', icon: 'folder', onSelect: onMove },
        onShare && { label: 'Share this thread', icon: <Users />, onSelect: onShare },
        {
          label: 'Related work',
          icon: <ArrowUpRight />,
          // The name must match the one in `dialog.ts`; the dialog reads `threadId` from this
          // object.
          onSelect: () => host.showDialog({ name: 'related_work', threadId }),
        },
        'line',
        { label: 'Delete Thread', icon: <Trash2 />, tone: 'danger', onSelect: onDelete },
      ]}
    />
  )
}
