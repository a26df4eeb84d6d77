import { ProgressBar, Spinner } from '../kit/ui/index.ts'
import './editorial-progress.css'

interface EditorialProgressProps {
  isActive: boolean
  label: string
}

/** Shows that the service is creating content. Only needed where no other control shows this. */
export const EditorialProgress = ({ isActive, label }: EditorialProgressProps) =>
  isActive ? (
    <div className="qv-editorial-progress" role="status" aria-busy="true">
      <p>
        <Spinner />
        {label}
      </p>
      <ProgressBar label={label} value={null} />
    </div>
  ) : null
