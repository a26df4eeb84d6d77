import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { useGenerationBlockReason } from '../brief/readinessHooks.ts'
import { removeVideoSession } from '../studio/removeVideoSession.ts'
import { requestRenderPlan } from '../studio/requestRenderPlan.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'

/**
 * Buttons that create another version of the video, or remove the whole video but keep its files.
 */
export function NewRenderActions() {
  const studio = useVideoStudio()
  const blockReason = useGenerationBlockReason()
  const { busy, isPreparing } = useVideo((state) => ({
    busy: state.busy,
    isPreparing: state.preparingSince !== null,
  }))
  const { id, revision, title } = useBriefState(({ saved, draft }) => ({
    id: saved?.id,
    revision: saved?.revision,
    title: draft?.title ?? '',
  }))
  const requestNewRender = () => {
    studio.setState({ section: 'Renders' })
    void requestRenderPlan(studio, { fresh: true })
  }
  return (
    <Toolbar>
      <Button size="small" disabled={blockReason !== ''} onClick={requestNewRender}>
        {isPreparing ? 'Preparing video…' : 'Make another version'}
      </Button>
      {id !== undefined && revision !== undefined && (
        <Button
          size="small"
          tone="quiet"
          disabled={busy}
          onClick={() => void removeVideoSession(studio, { id, revision, name: title })}
        >
          Remove session · keep files
        </Button>
      )}
    </Toolbar>
  )
}
