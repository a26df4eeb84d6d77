import { useActionRunner, useClock, type Action } from '../../../kit/data/index.ts'
import {
  Button,
  InlineConfirmation,
  List,
  ActionError,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { parseTimeFromService, formatTimeAgo } from '../../../lib/time.ts'
import { approveUser, deleteUser, type AdminUser } from '../users.ts'

interface PendingApprovalsProps {
  users: readonly AdminUser[]
  /**
   * Called with the user's ID when the confirmation for rejecting them opens, and with null when it
   * closes.
   */
  onRejectConfirmationChange: (userId: number | null) => void
  /** Shows the message and reloads the users. The action counts as running until then. */
  onDone: (message: string) => Promise<unknown>
}

/** Users who have registered and need to be approved. */
export function PendingApprovals(props: PendingApprovalsProps) {
  const { users, onRejectConfirmationChange, onDone } = props
  const action = useActionRunner()
  if (users.length === 0) return null
  return (
    <div data-qv-group="">
      <Section collapsible="never" icon="clock" title={`Pending Approval (${users.length})`}>
        <List>
          {users.map((user) => (
            <PendingUserRow
              key={user.id}
              user={user}
              action={action}
              onRejectConfirmationChange={onRejectConfirmationChange}
              onDone={onDone}
            />
          ))}
        </List>
      </Section>
    </div>
  )
}

interface PendingUserRowProps extends Omit<PendingApprovalsProps, 'users'> {
  user: AdminUser
  action: Action
}

function PendingUserRow(props: PendingUserRowProps) {
  const { user, action, onRejectConfirmationChange, onDone } = props
  const { id, name, email } = user
  const age = useClock(60_000, (now) => formatRegistrationAge(user, new Date(now)))
  const approveError = action.getError(`approve ${id}`)
  return (
    <Row
      title={name}
      note={[email, age && `Registered ${age}`].filter(Boolean).join(' · ')}
      endContent={
        <span className="qv-user-edit-actions">
          <Button
            size="small"
            tone="primary"
            icon="check"
            aria-label={`Approve ${name}`}
            busy={action.isBusy(`approve ${id}`)}
            hidesRow
            onClick={() =>
              void action.run(`approve ${id}`, name, async () => {
                await approveUser(id)
                await onDone('User approved')
              })
            }
          >
            Approve
          </Button>
          <InlineConfirmation
            question={`Reject and delete ${name}?`}
            confirmLabel="Confirm"
            recordName={name}
            hidesRow
            onOpenChange={(isAsking) => onRejectConfirmationChange(isAsking ? id : null)}
            onConfirm={async () => {
              await deleteUser(id)
              await onDone('User deleted')
            }}
            trigger={(button) => (
              <Button size="small" aria-label={`Reject ${name}`} {...button}>
                Reject
              </Button>
            )}
          />
        </span>
      }
      below={approveError && <ActionError>{approveError}</ActionError>}
    />
  )
}

function formatRegistrationAge({ created_at }: AdminUser, now: Date): string {
  const registered = parseTimeFromService(created_at, { ifNoZone: 'local' })
  return registered ? formatTimeAgo(registered, now) : ''
}
