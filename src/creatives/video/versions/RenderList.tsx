/*
 * Draws the versions of the open video as cards when the view is a grid and as rows otherwise.
 * Both layouts take their title, note and click handler from one helper, so they differ only in
 * how the picture is placed and how the selection is marked. The selection is read from the video
 * state rather than held here, and a click passes the version's id to selectRender.
 */
import { Film } from 'lucide-react'
import { Card, Cards, List, Row, Spinner, type ListView } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import { renderModeLabel, getSelectedOrFirstRender } from '../renders.ts'
import { statusLabel } from '../renderStatus.ts'
import type { VideoRender } from '../renderRecords.ts'
import { selectRender } from '../studio/selectRenderOrShot.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'

interface RenderListProps {
  view: ListView
}

/** Lists all versions of the open video, newest first. */
export function RenderList({ view }: RenderListProps) {
  const studio = useVideoStudio()
  // The detail pane in RendersTab picks its version with the same helper, so the marked entry and
  // the details shown agree.
  const { renders, selectedId } = useVideo((state) => ({
    renders: state.renders,
    selectedId: getSelectedOrFirstRender(state)?.id,
  }))
  if (renders.length === 0) return null
  const getEntryProps = (render: VideoRender) => ({
    title: statusLabel(render),
    note: describeRender(render),
    onOpen: () => selectRender(studio, render.id),
  })
  if (view === 'grid')
    return (
      <Cards size="small" aria-label="Video versions">
        {renders.map((render) => (
          <Card
            key={render.id}
            {...getEntryProps(render)}
            picture={<RenderPicture render={render} />}
            pressed={render.id === selectedId}
          />
        ))}
      </Cards>
    )
  return (
    <List aria-label="Video versions">
      {renders.map((render) => (
        <Row
          key={render.id}
          {...getEntryProps(render)}
          startContent={
            <span className="qv-version-thumb qv-shape-container">
              <RenderPicture render={render} />
            </span>
          }
          selected={render.id === selectedId}
        />
      ))}
    </List>
  )
}

const RenderPicture = ({ render }: { render: VideoRender }) => {
  // A file takes precedence over the status: once file_id is set the poster is shown, even if the
  // status still says rendering. Without a file, a spinner stands for queued or rendering, and the
  // film icon for everything else.
  const { file_id, status, revision } = render
  if (file_id) return <VideoPosterFrame fileId={file_id} label={`Video revision ${revision}`} />
  return status === 'queued' || status === 'rendering' ? <Spinner /> : <Film aria-hidden="true" />
}

/**
 * Empty parts are dropped before joining, so a missing or zero length leaves no stray separator.
 * Id 12, revision 3 and 8 seconds give "Version 12 · Revision 3 · 8s", followed by the mode label
 * if there is one.
 */
const describeRender = (render: VideoRender): string =>
  [
    `Version ${render.id}`,
    `Revision ${render.revision}`,
    render.delivered_seconds && `${render.delivered_seconds}s`,
    renderModeLabel(render),
  ]
    .filter(Boolean)
    .join(' · ')
