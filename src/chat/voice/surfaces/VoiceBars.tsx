import './voice-bars.css'

interface VoiceBarsProps {
  /** In pixels, one for each bar. */
  heights: readonly number[]
  cycleMs: number
}

/** Bars that move like a voice, one after another. */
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
