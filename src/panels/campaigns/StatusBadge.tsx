import { Badge } from '../../kit/ui/index.ts'
import { STATUS_TONES } from './campaigns.ts'

/** How far a campaign or one of its channels is, as a word of its own. */
export const StatusBadge = ({ status }: { status: string }) => (
  <Badge pill tone={STATUS_TONES[status] ?? 'info'}>
    {(status || 'planning').toUpperCase()}
  </Badge>
)
