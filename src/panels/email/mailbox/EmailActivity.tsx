import { formatDateTime } from '../../../lib/time.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, EmptyState, ErrorNotices, Toolbar } from '../../../kit/ui/index.ts'
import { ACTION_ICONS } from './actions.tsx'
import { getMailboxActionStatusLabel, type MailboxAction } from './mailbox.ts'
import { MailboxActionCard } from './MailboxActionCard.tsx'
import { MailboxSection } from './MailboxSection.tsx'

interface EmailActivityProps {
  actions: readonly MailboxAction[]
  onChange: (action: MailboxAction) => void
  hasOlder: boolean
  onLoadOlder: () => Promise<void>
}

/** Lists what the assistant has done in a mailbox, newest first. */
export function EmailActivity({ actions, onChange, hasOlder, onLoadOlder }: EmailActivityProps) {
  const olderRunner = useActionRunner()
  if (actions.length === 0)
    return (
      <EmptyState
        icon="clipboard"
        title="Your email activity, in one place"
        text="Moves, saved drafts and other actions appear here. Open an entry to see the result or what needs your attention."
      />
    )
  return (
    <>
      {actions.map((action) => (
        <MailboxSection
          key={action.id}
          compact
          icon={action.action === 'draft' ? ACTION_ICONS.draft : 'clipboard'}
          title={action.summary || action.subject || 'Email action'}
          hint={[getMailboxActionStatusLabel(action.status), formatDateTime(action.updated_at)]
            .filter(Boolean)
            .join(' · ')}
        >
          <MailboxActionCard action={action} onChange={onChange} />
        </MailboxSection>
      ))}
      <ErrorNotices actionRunner={olderRunner} />
      {hasOlder && (
        <Toolbar>
          <Button
            busy={olderRunner.busy}
            onClick={() => void olderRunner.run('older', onLoadOlder)}
          >
            Older activity
          </Button>
        </Toolbar>
      )}
    </>
  )
}
