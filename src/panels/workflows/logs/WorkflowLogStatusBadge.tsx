import { Badge, type Tone } from '../../../kit/ui/index.ts'

const STATUSES: Record<string, [label: string, tone: Tone]> = {
  completed: ['✓ Completed', 'success'],
  failed: ['✗ Failed', 'error'],
  running: ['Running', 'warning'],
}

export function WorkflowLogStatusBadge({ status }: { status: string }) {
  const [label, tone] = STATUSES[status] ?? [
    `${status.charAt(0).toUpperCase()}${status.slice(1).replaceAll('_', ' ')}`,
    'neutral',
  ]
  return (
    <Badge pill tone={tone}>
      {label}
    </Badge>
  )
}
