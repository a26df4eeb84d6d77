import type { CSSProperties } from 'react'

interface TimingTrackProps {
  start: number
  end: number
  /** Duration of the scene that contains the object, in seconds. */
  seconds: number
  minSeconds: number
  disabled: boolean
  onChange: (part: { start: number } | { end: number }) => void
}

/** Shows when an object is visible within its scene, as a bar with a handle at each end. */
export function ItemTimingSlider(props: TimingTrackProps) {
  const { start, end, seconds, minSeconds, disabled, onChange } = props
  const range = { type: 'range', min: 0, max: seconds, step: 0.05, disabled } as const
  const roundToHundredths = (value: number) => Math.round(value * 100) / 100
  return (
    <div
      role="group"
      aria-label="Item timing within scene"
      className="qv-timing-track"
      style={{ '--qv-from': start / seconds, '--qv-to': end / seconds } as CSSProperties}
    >
      <i />
      <input
        {...range}
        aria-label="Item start handle"
        value={start}
        onChange={({ target }) =>
          onChange({
            start: roundToHundredths(Math.max(0, Math.min(target.valueAsNumber, end - minSeconds))),
          })
        }
      />
      <input
        {...range}
        aria-label="Item end handle"
        value={end}
        onChange={({ target }) =>
          onChange({ end: roundToHundredths(Math.max(target.valueAsNumber, start + minSeconds)) })
        }
      />
    </div>
  )
}
