import './progress-bar.css'

interface ProgressBarProps {
  /** What is in progress. */
  label: string
  /** From 0 to 100, or null if the progress is unknown. */
  value: number | null
  /** A text that says more than the number: "12 of 24 letters". */
  text?: string
}

export const ProgressBar = ({ label, value, text }: ProgressBarProps) => (
  <div
    role="progressbar"
    className="qv-progress-bar"
    aria-label={label}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={value ?? undefined}
    aria-valuetext={text}
  >
    <i style={value === null ? undefined : { width: `${value}%` }} data-unknown={value === null} />
  </div>
)
