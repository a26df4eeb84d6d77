import './progress-bar.css'

interface ProgressBarProps {
  /** Says what is in progress, for screen readers. */
  label: string
  /** The progress from 0 to 100, or null if it is unknown. */
  value: number | null
  /** Describes the progress to screen readers, if a percentage isn't enough: "12 of 24 letters". */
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
