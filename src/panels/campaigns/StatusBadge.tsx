import { Badge } from '../../kit/ui/index.ts'
import { STATUS_TONES } from './campaigns.ts'

/** Status of a campaign or one of its channels. */
export const StatusBadge = ({ status }: { status: string }) => (
  <Badge pill tone={STATUS_TONES[status] ?? 'info'}>
    {(status || 'planning').toUpperCase()}
  </Badge>
)
