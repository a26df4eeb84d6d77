/*
 * Offers the two answers to a prepared plan, confirm or cancel, and sends either one through
 * decideRender. What is enabled comes from useRenderActionState, which compares this render with
 * the current brief.
 */
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { decideRender } from '../studio/decideRender.ts'
import { useVideoStudio } from '../useVideo.ts'
import { useRenderActionState } from './useRenderActionState.ts'

interface RenderPlanActionsProps {
  render: VideoRender
}

/**
 * The buttons for confirming or canceling the plan for a video. Nothing is generated until the user
 * confirms it.
 */
export function RenderPlanActions({ render }: RenderPlanActionsProps) {
  const studio = useVideoStudio()
  // A brief that no longer matches blocks only confirming. Canceling needs just isIdleAndSaved, so
  // an outdated plan can still be dismissed. The hint also appears for a dirty draft, even while
  // matchesBrief is still true.
  const { isIdleAndSaved, matchesBrief, dirty } = useRenderActionState(render)
  return (
    <div className="qv-render-step qv-shape-container">
      <Toolbar>
        <Button
          tone="primary"
          disabled={!isIdleAndSaved || !matchesBrief}
          onClick={() => void decideRender(studio, render, 'confirm')}
        >
          {getRenderPlan(render)?.lip_sync_redo ? 'Confirm & redo lip sync' : 'Confirm & generate'}
        </Button>
        <Button
          tone="quiet"
          disabled={!isIdleAndSaved}
          onClick={() => void decideRender(studio, render, 'cancel')}
        >
          Cancel preview
        </Button>
      </Toolbar>
      {(dirty || !matchesBrief) && (
        <HintText>
          Your brief has changed. Save it and prepare a new plan before confirming generation.
        </HintText>
      )}
    </div>
  )
}
