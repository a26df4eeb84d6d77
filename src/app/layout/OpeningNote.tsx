import { Spinner } from '../../kit/ui/index.ts'
import './opening-note.css'

/** Shown while a dialog or page that the user has opened is still loading. */
export const OpeningNote = () => (
  <output className="qv-opening-note">
    <Spinner />
    Opening…
  </output>
)
