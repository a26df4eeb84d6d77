import { Maximize2 } from 'lucide-react'
import { scrollOpenedElementIntoView } from '../../../kit/motion/index.ts'
import { Button, HintText, ServiceDownload, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { renderModeLabel } from '../renders.ts'
import { statusLabel } from '../renderStatus.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { useRenderActionState } from './useRenderActionState.ts'

interface RenderHeaderProps {
  render: VideoRender
}

export function VideoRenderHeader({ render }: RenderHeaderProps) {
  const studio = useVideoStudio()
  const { busy, matchesBrief } = useRenderActionState(render)
  const { file_id, revision } = render
  const openPlanningStoryboard = () => {
    studio.setState({ section: 'Storyboard', storyboard: 'plan' })
    studio.showNotice(
      'Planning storyboard is open. Save its changes before creating a newly planned version.',
    )
  }
  return (
    // Scroll the header into view when the user selects a version, because in a narrow panel, the
    // list of versions is below it.
    <header ref={scrollOpenedElementIntoView} className="qv-render-header">
      <div>
        <strong>
          Revision {revision} · {statusLabel(render)}
        </strong>
        <HintText>{describeRenderFormat(render)}</HintText>
      </div>
      {file_id && (
        <Toolbar>
          <Button
            size="small"
            tone="quiet"
            icon={<Maximize2 />}
            onClick={() => studio.setState({ expandedFileId: file_id })}
          >
            Expand
          </Button>
          <ServiceDownload
            size="small"
            tone="quiet"
            href={path`/api/files/${file_id}/download`}
            onFailure={(message) => studio.showNotice(message, 'error')}
          >
            Download MP4
          </ServiceDownload>
          <Button
            size="small"
            tone="quiet"
            disabled={busy || !matchesBrief}
            onClick={openPlanningStoryboard}
          >
            Edit scenes
          </Button>
        </Toolbar>
      )}
    </header>
  )
}

const describeRenderFormat = (render: VideoRender): string =>
  [
    render.preview.aspect_ratio,
    `${render.preview.seconds}s planned`,
    render.delivered_seconds && `${render.delivered_seconds}s delivered`,
    renderModeLabel(render),
  ]
    .filter(Boolean)
    .join(' · ')
