import { Row } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import { frameOf, spanOf, type PlanShot, type VideoRender } from '../renders.ts'

interface CompletedShotRowProps {
  render: VideoRender
  shot: PlanShot
}

/** One shot of the finished movie. */
export const CompletedShotRow = ({ render, shot }: CompletedShotRowProps) => (
  <Row
    lead={
      render.file_id ? (
        <span className="qv-shot-thumb">
          <VideoPosterFrame
            fileId={render.file_id}
            at={frameOf(shot)}
            label={`Shot ${shot.index} delivered frame`}
          />
        </span>
      ) : undefined
    }
    title={`Shot ${shot.index} · ${spanOf(shot)}`}
    note={shot.prompt || shot.caption || 'Saved visual'}
  />
)
