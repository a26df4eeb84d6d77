import { useState } from 'react'
import { HintText, RangeField } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'

interface ShotFrameComparisonProps {
  /** File ID of the original clip. `after` is that of the new one. */
  before: number
  after: number
}

/** Compares a frame of the original shot with the same frame of the new shot. */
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
      <HintText>
        A sampled frame helps compare appearance. Watch both clips to assess motion, speech and
        artifacts.
      </HintText>
    </div>
  )
}
