import { Chip, Chips, Hint, IconButton } from '../../../kit/ui/index.ts'
import { WorkflowIcon } from '../cards/WorkflowIcon.tsx'
import type { SubscriberSet } from '../workflows.ts'

interface SubscriberSummaryProps {
  subscribers: SubscriberSet
  onEdit: () => void
  emptyText?: string
}

export function SubscriberSummary(props: SubscriberSummaryProps) {
  const { subscribers, onEdit, emptyText = 'No subscribers configured' } = props
  const { roles, users } = subscribers
  return (
    <div className="qv-subscribers">
      <header>
        <WorkflowIcon name="people" />
        <b>Subscribers</b>
        <IconButton icon="edit" label="Edit subscribers" title="Edit" onClick={onEdit} />
      </header>
      {roles.length + users.length === 0 ? (
        <Hint>{emptyText}</Hint>
      ) : (
        <Chips>
          {roles.map((role) => (
            <Chip key={role} label={`All ${role.charAt(0).toUpperCase()}${role.slice(1)}s`} />
          ))}
          {users.map(({ id, name }) => (
            <Chip key={id} label={name} />
          ))}
        </Chips>
      )}
    </div>
  )
}
