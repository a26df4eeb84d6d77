import { Badge, Chips, HintText, IconButton } from '../../../kit/ui/index.ts'
import { WorkflowIcon } from '../cards/WorkflowIcon.tsx'
import { ROLES, type SubscriberSet } from '../workflows.ts'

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
        <HintText>{emptyText}</HintText>
      ) : (
        <Chips>
          {roles.map((role) => (
            <Badge key={role}>{ROLES[role] ?? role}</Badge>
          ))}
          {users.map(({ id, name }) => (
            <Badge key={id}>{name}</Badge>
          ))}
        </Chips>
      )}
    </div>
  )
}
