import './sources.css'

const LEVELS = [
  [80, 'high'],
  [65, 'good'],
  [50, 'fair'],
] as const

/** The assistant's confidence in an answer, from 0 to 1. */
export function ConfidenceBadge({ confidence }: { confidence: number | null | undefined }) {
  if (typeof confidence !== 'number' || !Number.isFinite(confidence)) return null
  const percent = Math.round(confidence * 100)
  const level = LEVELS.find(([least]) => percent >= least)?.[1] ?? 'low'
  return (
    <span
      className="qv-confidence"
      data-qv-level={level}
      title={`Confidence: ${percent}% - Based on response characteristics and source availability`}
    >
      <span className="qv-confidence-bar">
        <i style={{ inlineSize: `${Math.min(100, Math.max(0, percent))}%` }} />
      </span>
      {percent}%
    </span>
  )
}
