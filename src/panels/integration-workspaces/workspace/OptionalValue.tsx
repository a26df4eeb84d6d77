import { Badge } from '../../../kit/ui/index.ts'
import { MISSING } from './dates.ts'

/** Shows a value of a record, or a note that the service didn't provide it. */
export const OptionalValue = ({ value }: { value: string | null | undefined }) =>
  value && value !== MISSING ? value : <span className="qv-workspace-missing">{MISSING}</span>

/**
 * Shows the status of a record as a badge, or a note that the external service didn't provide a
 * status.
 */
export const OptionalStatus = ({ value }: { value: string | null | undefined }) =>
  value ? <Badge>{value}</Badge> : <OptionalValue value={null} />
