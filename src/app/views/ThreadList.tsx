import type { ChatThread } from '../../chat/index.ts'
import { List, Row } from '../../kit/ui/index.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../lib/time.ts'
import { useApp } from '../state/useApp.ts'
import { ImportSourceBadge } from './ImportSourceBadge.tsx'
import { ThreadMenu } from './ThreadMenu.tsx'

interface ThreadListProps {
  threads: readonly ChatThread[]
  /** Whether the menus of the listed conversations offer to share them. */
  canShare: boolean
  /** Returns whether to show the actions for a conversation. */
  canManage?: (thread: ChatThread) => boolean
}

export function ThreadList({ threads, canShare, canManage = () => true }: ThreadListProps) {
  const { chat } = useApp()
  return (
    <List>
      {threads.map((thread) => (
        <Row
          key={thread.id}
          startContent="chat"
          title={thread.title || 'Untitled Thread'}
          endContent={
            <>
              <ImportSourceBadge source={thread.source} />
              {formatThreadUpdateDate(thread)}
            </>
          }
          actions={canManage(thread) && <ThreadMenu thread={thread} canShare={canShare} />}
          onOpen={() => void chat.open(thread.id)}
        />
      ))}
    </List>
  )
}

export function formatThreadUpdateDate({ updated_at }: ChatThread): string | null {
  const date = parseTimeFromService(updated_at)
  return date && formatDateWithOptions(date, { dateStyle: 'medium' })
}
