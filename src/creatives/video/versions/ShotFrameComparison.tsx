import { useState } from 'react'
import { Hint, RangeField } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'

interface ShotFrameComparisonProps {
  /** Files of both clips. */
  before: number
  after: number
}

/** One frame of a shot as it was, under the same as it is now. */
export function ShotFrameComparison({ before, after }: ShotFrameComparisonProps) {
  const [share, setShare] = useState(50)
  return (
    <div className="qv-frame-comparison">
      <div
        className="qv-frames qv-shape-container"
        style={{ '--qv-share': `${share}%` } as React.CSSProperties}
      >
        <VideoPosterFrame fileId={before} label="Original shot frame" />
        <div>
          <VideoPosterFrame fileId={after} label="Edited shot frame" />
        </div>
      </div>
      <RangeField
        label="Compare original and edited frame"
        aria-label="Slide to compare original and edited shot frames"
        min={0}
        max={100}
        value={share}
        onChange={setShare}
        format={(value) => `${value}% edited`}
      />
      <Hint>
        A sampled frame helps compare appearance. Watch both clips to assess motion, speech and
        artifacts.
      </Hint>
    </div>
  )
}
