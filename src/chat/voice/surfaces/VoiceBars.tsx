import './voice-bars.css'

interface VoiceBarsProps {
  /** The height of each bar, in pixels. */
  heights: readonly number[]
  cycleMs: number
}

/** Animated bars that represent a voice. */
export const VoiceBars = ({ heights, cycleMs }: VoiceBarsProps) => (
  <span className="qv-voice-bars" aria-hidden>
    {heights.map((height, index) => (
      <i
        key={index}
        style={{ height, animationDuration: `${cycleMs}ms`, animationDelay: `${index * 100}ms` }}
      />
    ))}
  </span>
)
