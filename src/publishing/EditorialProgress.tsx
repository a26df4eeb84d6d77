import { ProgressBar, Spinner } from '../kit/ui/index.ts'
import './editorial-progress.css'

interface EditorialProgressProps {
  active: boolean
  label: string
}

/** A line about editorial work that the service does, where nothing else tells that it runs. */
export const EditorialProgress = ({ active, label }: EditorialProgressProps) =>
  active ? (
    <div className="qv-editorial-progress" role="status" aria-busy="true">
      <p>
        <Spinner />
        {label}
      </p>
      <ProgressBar label={label} value={null} />
    </div>
  ) : null
