import { LoaderCircle } from 'lucide-react'
import { leaveRow } from '../lists/leaveRow.ts'
import './spinner.css'

interface SpinnerProps {
  /** The work takes a record out of its list. */
  leaves?: boolean | undefined
}

/** Beside words that say what is going on: it is silent itself. */
export const Spinner = ({ leaves = false }: SpinnerProps) => (
  <LoaderCircle
    ref={leaves ? leaveRow : undefined}
    className="qv-spinner"
    size={20}
    strokeWidth={1.8}
    aria-hidden="true"
  />
)
