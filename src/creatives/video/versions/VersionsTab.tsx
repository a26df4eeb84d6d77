import { EmptyState, Notice, Skeleton, Toolbar, Button } from '../../../kit/ui/index.ts'
import { pollRenders, shownRender } from '../studio/loadRenders.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { RenderCard } from './RenderCard.tsx'
import { VersionList } from './VersionList.tsx'
import './versions.css'

/** The versions of the open brief, with the chosen one in full. */
export function VersionsTab() {
  const studio = useVideoStudio()
  const isSaved = useBrief(({ saved }) => saved !== null)
  const { shown, isRead, failed, busy } = useVideo((state) => ({
    shown: shownRender(state),
    isRead: state.rendersRead,
    failed: state.rendersFailed,
    busy: state.busy,
  }))
  const refresh = () => void pollRenders(studio).catch(() => {})
  return (
    <section className="qv-versions" data-panel-section="Video renders">
      <Toolbar>
        <h3>Generated videos</h3>
        <Button
          size="small"
          tone="quiet"
          icon="refresh"
          disabled={busy || !isSaved}
          onClick={refresh}
        >
          Refresh
        </Button>
      </Toolbar>
      {failed && (
        <Notice tone="error" onRetry={refresh}>
          {failed}
        </Notice>
      )}
      {isSaved && !isRead && !failed && <Skeleton />}
      <div className="qv-versions-both">
        {shown ? (
          <RenderCard key={shown.id} render={shown} />
        ) : (
          (isRead || !isSaved) && (
            <EmptyState
              icon="play"
              title="No video yet"
              text="Save your idea, then choose Generate video. This view will show the finished movie first."
            />
          )
        )}
        <VersionList />
      </div>
    </section>
  )
}
