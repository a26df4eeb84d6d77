import { Badge } from '../../kit/ui/index.ts'
import { STATUS_TONES } from './campaigns.ts'

/** A badge with the status of an advertising campaign, or of one of its channels. */
export const StatusBadge = ({ status }: { status: string }) => (
  <Badge pill tone={STATUS_TONES[status] ?? 'info'}>
    {(status || 'planning').toUpperCase()}
  </Badge>
)
