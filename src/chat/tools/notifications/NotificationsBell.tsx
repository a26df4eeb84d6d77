import { useEffect, useRef, useState } from 'react'
import { useLoad, usePoll } from '../../../kit/data/index.ts'
import { IconButton } from '../../../kit/ui/index.ts'
import { listen } from '../../../lib/events.ts'
import { countUnread } from './bellMessages.ts'
import { NotificationsMenu } from './NotificationsMenu.tsx'
import './notifications.css'

/** The bell of the header, with the number of unread messages, and the card that it opens. */
export function NotificationsBell() {
  const bell = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const { data: count = 0, reload } = useLoad(['unread-messages'], countUnread)
  usePoll(reload, { everyMs: 30_000 })
  useEffect(() => listen('quorvin:open-messages', () => setOpen(true)), [])
  return (
    <>
      <IconButton
        ref={bell}
        className="qv-bell"
        icon="bell"
        label={count > 0 ? `Messages, ${count} unread` : 'Messages'}
        title={count > 0 ? 'Messages' : 'No new messages'}
        data-count={count > 99 ? '99+' : count || undefined}
        data-qv-notifications-trigger=""
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      <NotificationsMenu
        isOpen={isOpen}
        bell={bell}
        onClose={() => setOpen(false)}
        onRefresh={() => void reload()}
      />
    </>
  )
}
