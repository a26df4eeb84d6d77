import { Spinner } from '../../kit/ui/index.ts'
import './opening-note.css'

/** Shown while something that the user has opened is still loading. */
export const OpeningNote = () => (
  <output className="qv-opening-note">
    <Spinner />
    Opening…
  </output>
)
