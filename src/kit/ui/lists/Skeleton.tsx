import '../appear.css'
import '../text.css'
import './skeleton.css'

export type SkeletonShape = 'rows' | 'cards' | 'text'

interface SkeletonProps {
  shape?: SkeletonShape | undefined
  count?: number
  label?: string
}

/**
 * A placeholder for content that is loading. It appears after a moment, so that fast responses
 * don't flicker.
 */
export function Skeleton({ shape = 'rows', count = 4, label = 'Loading…' }: SkeletonProps) {
  return (
    <div className="qv-skeleton" data-shape={shape} role="status">
      <span className="qv-hidden-text">{label}</span>
      {Array.from({ length: count }, (_, position) => (
        <div key={position} aria-hidden="true">
          <i />
          <i />
        </div>
      ))}
    </div>
  )
}
