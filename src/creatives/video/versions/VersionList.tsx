import { Card, Cards } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import { renderModeLabel, statusLabel, type VideoRender } from '../renders.ts'
import { shownRender } from '../studio/loadRenders.ts'
import { chooseVersion } from '../studio/chooseVersion.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'

/** All versions, the newest first. */
export function VersionList() {
  const studio = useVideoStudio()
  const { renders, shown } = useVideo((state) => ({
    renders: state.renders,
    shown: shownRender(state)?.id,
  }))
  if (renders.length === 0) return null
  return (
    <Cards className="qv-version-list" aria-label="Video versions">
      {renders.map((render) => (
        <Card
          key={render.id}
          picture={
            render.file_id && (
              <VideoPosterFrame
                fileId={render.file_id}
                label={`Video revision ${render.revision}`}
              />
            )
          }
          title={statusLabel(render)}
          note={noteOf(render)}
          pressed={render.id === shown}
          onOpen={() => chooseVersion(studio, render.id)}
        />
      ))}
    </Cards>
  )
}

const noteOf = (render: VideoRender): string =>
  [
    `Revision ${render.revision}`,
    render.delivered_seconds && `${render.delivered_seconds}s`,
    renderModeLabel(render),
  ]
    .filter(Boolean)
    .join(' · ')
