import { Button, Hint, ServiceDownload, Spinner, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { ShotEditors } from '../shots/ShotEditors.tsx'
import { statusLabel, type VideoRender } from '../renders.ts'
import { decideRender } from '../studio/decideRender.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'

interface RenderCardProps {
  render: VideoRender
}

/** One version in full. */
export function RenderCard({ render }: RenderCardProps) {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const isCurrent = useBrief(({ saved, dirty }) => !dirty && saved?.revision === render.revision)
  return (
    <article className="qv-render">
      <strong>
        Revision {render.revision} · {statusLabel(render)}
      </strong>
      {render.status === 'awaiting_confirmation' && (
        <Toolbar>
          <Button
            tone="primary"
            disabled={busy || !isCurrent}
            onClick={() => void decideRender(studio, render, 'confirm')}
          >
            Confirm & generate
          </Button>
          <Button
            disabled={busy || !isCurrent}
            onClick={() => void decideRender(studio, render, 'cancel')}
          >
            Cancel preview
          </Button>
        </Toolbar>
      )}
      <Hint role="status">
        {['queued', 'rendering'].includes(render.status) && <Spinner />} {render.message}
      </Hint>
      {render.file_id && (
        <>
          <StudioMediaPlayer
            fileId={render.file_id}
            kind="video"
            label={`Final video revision ${render.revision}`}
          />
          <ServiceDownload href={path`/api/files/${render.file_id}/download`}>
            Download MP4
          </ServiceDownload>
        </>
      )}
      <ShotEditors render={render} />
    </article>
  )
}
