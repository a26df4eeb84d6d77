import { useState } from 'react'
import { EmptyState } from '../../../kit/ui/index.ts'
import { ACTION_ICONS } from './actions.tsx'
import type { MailboxAction } from './mailbox.ts'
import { MailboxActionCard } from './MailboxActionCard.tsx'

interface PendingActionsProps {
  pending: readonly MailboxAction[]
  /** The latest actions in the mailbox, which also include those that were already decided. */
  actions: readonly MailboxAction[]
  onChange: (action: MailboxAction) => void
}

/**
 * Lists the assistant's actions in a mailbox that the user has to approve or dismiss. After that,
 * they stay in the list to show their result.
 */
export function PendingMailboxActions({ pending, actions, onChange }: PendingActionsProps) {
  /** Actions that the user has approved, dismissed or edited. */
  const [changedIds, setChangedIds] = useState<ReadonlySet<MailboxAction['id']>>(new Set())
  const pendingIds = new Set(pending.map(({ id }) => id))
  const decidedActions = actions.filter(({ id }) => changedIds.has(id) && !pendingIds.has(id))
  const visibleActions = [...pending, ...decidedActions]
  if (visibleActions.length === 0)
    return (
      <EmptyState
        icon={ACTION_ICONS.draft}
        title="You're all caught up"
        text="Open an email in Inbox Triage and choose Mailbox actions, or ask Quorvin: “Draft a reply to this email.” Your draft will appear here."
      />
    )
  return visibleActions.map((action) => (
    <MailboxActionCard
      key={action.id}
      action={action}
      onChange={(next) => {
        setChangedIds((current) => new Set(current).add(next.id))
        return onChange(next)
      }}
    />
  ))
}
