import { Settings } from 'lucide-react'

/** Two wheels that turn against each other. */
export const WorkingSpinner = () => (
  <span className="qv-working-spinner" aria-hidden="true">
    <Settings size={20} />
    <Settings size={12} />
  </span>
)
