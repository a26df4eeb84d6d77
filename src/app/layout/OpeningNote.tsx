import { Spinner } from '../../kit/ui/index.ts'
import './opening-note.css'

/** Tells that what the user has pressed is on its way. */
export const OpeningNote = () => (
  <output className="qv-opening-note">
    <Spinner />
    Opening…
  </output>
)
