/*
 * Offers the ways to get another version out of footage that already exists: finishing a stopped
 * render, redoing its lip sync, or assembling the clips again. Each button only asks for a plan
 * through requestRenderPlan, and the argument decides the kind: reusedRender alone, reusedRender
 * with lipSync, or fresh. ResumeRenderButton handles versions that stopped unfinished,
 * ReuseFootageActions those that completed.
 */
import { useState } from 'react'
import { Button, HintText, Section, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { getRenderPlan } from '../renders.ts'
import { canReuseFootage, hasFailedLipSync, hasRenderStoppedUnfinished } from '../renderStatus.ts'
import type { VideoRender } from '../renderRecords.ts'
import { requestRenderPlan } from '../studio/requestRenderPlan.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { useRenderActionState } from './useRenderActionState.ts'

interface ReuseActionsProps {
  render: VideoRender
}

/**
 * False both when there is no production record and when its clip list is empty.
 */
const hasSavedClips = ({ production }: VideoRender) => Boolean(production?.clip_files.length)

/** Button for finishing a video whose generation has stopped. Reuses the footage if possible. */
export function ResumeRenderButton({ render }: ReuseActionsProps) {
  const studio = useVideoStudio()
  const { canRequestNewRender, matchesBrief } = useRenderActionState(render)
  // Both conditions are needed: a version that stopped before any clip was saved gets no button
  // here, even though it is unfinished.
  if (!hasSavedClips(render) || !hasRenderStoppedUnfinished(render)) return null
  // Saved clips can exist and still not be reusable. The request then passes only fresh, without
  // this render, and the button's text changes with it, so label and action stay in step.
  const needsNewFootage = !canReuseFootage(render)
  // Used only when the footage can be reused; otherwise "Generate fresh footage" replaces it, even
  // after a failed lip sync.
  const resumeLabel = hasFailedLipSync(render)
    ? 'Retry lip sync using saved clips…'
    : 'Finish using completed shots…'
  return (
    <Toolbar>
      <Button
        tone="primary"
        disabled={!canRequestNewRender}
        onClick={() =>
          void requestRenderPlan(
            studio,
            needsNewFootage ? { fresh: true } : { reusedRender: render },
          )
        }
      >
        {needsNewFootage ? 'Generate fresh footage' : resumeLabel}
      </Button>
      {!matchesBrief && (
        <HintText as="span">
          Your brief has changed since this version was planned. Choose “Generate video” for a new
          plan.
        </HintText>
      )}
    </Toolbar>
  )
}

/** Actions for a finished movie that create a new version with the same footage. */
export function ReuseFootageActions({ render }: ReuseActionsProps) {
  // The two actions have separate conditions: redoing lip sync depends on the plan's settings,
  // reassembling on saved clips. A completed version may therefore show both, one or neither.
  if (render.status !== 'completed') return null
  return (
    <>
      {getRenderPlan(render)?.settings.lip_sync && <LipSyncRedoOptions render={render} />}
      {hasSavedClips(render) && <ReassembleMovieButton render={render} />}
    </>
  )
}

const TIERS = [
  { value: 'basic', label: 'Basic' },
  { value: 'advanced', label: 'Advanced' },
] as const

function LipSyncRedoOptions({ render }: ReuseActionsProps) {
  const studio = useVideoStudio()
  const { isIdleAndSaved, dirty } = useRenderActionState(render)
  // Local until the button is clicked; only then does the tier become part of the plan request.
  const [tier, setTier] = useState<'basic' | 'advanced'>('advanced')
  // isOffered decides whether the section exists at all, while isAvailable only disables the
  // button and changes the hint. Missing options count as false for both, so nothing appears until
  // they are there.
  const { isOffered, isAvailable } = useVideo(({ options }) => ({
    isOffered: options?.lip_sync_redo_version ?? false,
    isAvailable: options?.lip_sync_available ?? false,
  }))
  if (!isOffered) return null
  // While credits are pending, no further lip-sync plan can be requested from this version. A
  // missing production record counts as nothing pending.
  const isOutcomeUnknown = Boolean(render.production?.credits_pending)
  return (
    <Section title="Redo lip sync">
      <p>Use the original footage and approved recording. Your current video stays available.</p>
      {render.lip_sync_redo_reason ? (
        <p role="status">{render.lip_sync_redo_reason}</p>
      ) : (
        <>
          <Toolbar>
            <SelectField
              label="Lip-sync quality"
              aria-label="Redo lip-sync quality"
              value={tier}
              onChange={setTier}
              options={TIERS}
            />
            <Button
              disabled={!isIdleAndSaved || isOutcomeUnknown || !isAvailable}
              onClick={() =>
                void requestRenderPlan(studio, { reusedRender: render, lipSync: tier })
              }
            >
              Review lip-sync plan
            </Button>
          </Toolbar>
          <HintText>{getLipSyncRedoHint(dirty, isAvailable)}</HintText>
        </>
      )}
    </Section>
  )
}

/**
 * The unsaved draft is reported first because the user can resolve it. With a draft and
 * unavailable lip sync together, only the draft is mentioned.
 */
function getLipSyncRedoHint(hasUnsavedDraft: boolean, isAvailable: boolean): string {
  if (hasUnsavedDraft) return 'Save or discard your planning draft first.'
  return isAvailable
    ? 'No new footage or voice generation. Review the plan before you confirm it.'
    : 'Lip sync is currently unavailable.'
}

/**
 * Sends the render without a lipSync tier, which is what sets this request apart from the lip-sync
 * redo.
 */
function ReassembleMovieButton({ render }: ReuseActionsProps) {
  const studio = useVideoStudio()
  const { canRequestNewRender } = useRenderActionState(render)
  return (
    <Toolbar>
      <Button
        size="small"
        disabled={!canRequestNewRender}
        onClick={() => void requestRenderPlan(studio, { reusedRender: render })}
      >
        Reassemble exact source shots
      </Button>
    </Toolbar>
  )
}
