import './panel-problem.css'

interface PanelProblemProps {
  text: string
  onRetry: () => void
  onClose: () => void
}

/** Stands in a panel's place. */
export function PanelProblem({ text, onRetry, onClose }: PanelProblemProps) {
  return (
    <div className="qv-panel-problem" role="alert">
      <p>{text}</p>
      <div className="qv-panel-problem-actions">
        <button type="button" onClick={onRetry}>
          Try again
        </button>
        <button type="button" onClick={onClose}>
          Close
        </button>
      </div>
    </div>
  )
}
