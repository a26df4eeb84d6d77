import { Badge } from '../../../kit/ui/index.ts'
import { MISSING } from './dates.ts'

/** A value of a record in a list, or that the service gave none. */
export const Given = ({ value }: { value: string | null | undefined }) =>
  value && value !== MISSING ? value : <span className="qv-workspace-missing">{MISSING}</span>

/** The same for what a record's state is. */
export const GivenStatus = ({ value }: { value: string | null | undefined }) =>
  value ? <Badge>{value}</Badge> : <Given value={null} />
