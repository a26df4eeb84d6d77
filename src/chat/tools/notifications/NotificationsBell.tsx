import { useEffect, useRef, useState } from 'react'
import { IconButton } from '../../../kit/ui/index.ts'
import { onAppEvent } from '../../../lib/events.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { loadUnreadMessageCount } from './loadUnreadMessageCount.ts'
import { NotificationsMenu } from './NotificationsMenu.tsx'
import './notifications.css'

/** The bell in the header with the number of unread messages, and the card that it opens. */
export function NotificationsBell() {
  const bell = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const [count, setCount] = useState(0)
  const [refreshKey, setRefreshKey] = useState(0)
  useEffect(() => {
    // When messages change, `refreshKey` restarts this effect. That aborts a pending request, whose
    // count would be outdated.
    const updateUnreadMessageCount = async (signal: AbortSignal) => {
      const unread = await loadUnreadMessageCount(signal)
      if (!signal.aborted) setCount(unread)
    }
    return pollUntilStopped(updateUnreadMessageCount, { everyMs: 30_000 })
  }, [refreshKey])
  useEffect(() => onAppEvent('quorvin:open-messages', () => setOpen(true)), [])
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
        onUnreadCountChange={() => setRefreshKey((before) => before + 1)}
      />
    </>
  )
}
