import { Settings } from 'lucide-react'

/** Two gears that turn in opposite directions. */
export const WorkingSpinner = () => (
  <span className="qv-working-spinner" aria-hidden="true">
    <Settings size={20} />
    <Settings size={12} />
  </span>
)
