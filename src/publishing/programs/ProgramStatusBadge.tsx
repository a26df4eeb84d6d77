import { Badge, type Tone } from '../../kit/ui/index.ts'
import { replaceUnderscores } from './formatting.ts'

/** Badge with the status of a program, of one of its issues, or of a campaign. */
export const ProgramStatusBadge = ({ status }: { status: string }) => (
  <Badge tone={TONES[status]}>{NAMES[status] ?? replaceUnderscores(status).toUpperCase()}</Badge>
)

/** Statuses with another name. `save` and `schedule` come from the email service. */
const NAMES: Record<string, string | undefined> = {
  '': 'UNKNOWN',
  save: 'DRAFT',
  schedule: 'SCHEDULED',
}

const TONES: Record<string, Tone | undefined> = {
  active: 'success',
  verified: 'success',
  scheduled: 'success',
  schedule: 'success',
  published: 'success',
  future: 'success',
  sent: 'success',
  needs_input: 'warning',
  awaiting_approval: 'warning',
  preparing: 'warning',
  executing: 'warning',
  save: 'warning',
  draft: 'warning',
  failed: 'error',
  stale: 'error',
  paused: 'high',
}
