import { useState } from 'react'
import { Button, Hint, Section, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import {
  hasFailedLipSync,
  planOf,
  usedCharacterImageFallback,
  type VideoRender,
} from '../renders.ts'
import { requestRender } from '../studio/requestRender.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { useRender } from './useRender.ts'

interface GoingOnProps {
  render: VideoRender
}

const STOPPED = ['partial', 'attention', 'failed']

const hasClips = ({ production }: VideoRender) => Boolean(production?.clip_files.length)

/** Finishes a stopped version with its existing footage. */
export function Resume({ render }: GoingOnProps) {
  const studio = useVideoStudio()
  const { canGoOn, isCurrent } = useRender(render)
  if (!hasClips(render) || !STOPPED.includes(render.status)) return null
  const isFresh = usedCharacterImageFallback(render)
  const saved = hasFailedLipSync(render)
    ? 'Retry lip sync using saved clips…'
    : 'Finish using completed shots…'
  return (
    <Toolbar>
      <Button
        tone="primary"
        disabled={!canGoOn}
        onClick={() => void requestRender(studio, isFresh ? { fresh: true } : { resume: render })}
      >
        {isFresh ? 'Generate fresh footage' : saved}
      </Button>
      {!isCurrent && (
        <Hint as="span">
          Your brief has changed since this version was planned. Generate video plans a new one.
        </Hint>
      )}
    </Toolbar>
  )
}

/** Actions that reuse the footage of a finished version. */
export function GoingOn({ render }: GoingOnProps) {
  if (render.status !== 'completed') return null
  return (
    <>
      {planOf(render)?.settings.lip_sync && <RedoLipSync render={render} />}
      {hasClips(render) && <Reassemble render={render} />}
    </>
  )
}

const TIERS = [
  { value: 'basic', label: 'Basic' },
  { value: 'advanced', label: 'Advanced' },
] as const

function RedoLipSync({ render }: GoingOnProps) {
  const studio = useVideoStudio()
  const { isFree, dirty } = useRender(render)
  const [tier, setTier] = useState<'basic' | 'advanced'>('advanced')
  const { isOffered, isAvailable } = useVideo(({ options }) => ({
    isOffered: options?.lip_sync_redo_version ?? false,
    isAvailable: options?.lip_sync_available ?? false,
  }))
  if (!isOffered) return null
  const isSettled = !render.production?.credits_pending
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
              disabled={!isFree || !isSettled || !isAvailable}
              onClick={() => void requestRender(studio, { resume: render, lipSync: tier })}
            >
              Review lip-sync plan
            </Button>
          </Toolbar>
          <Hint>{noteOf(dirty, isAvailable)}</Hint>
        </>
      )}
    </Section>
  )
}

function noteOf(dirty: boolean, isAvailable: boolean): string {
  if (dirty) return 'Save or discard your planning draft first.'
  return isAvailable
    ? 'No new footage or voice generation. Review the plan before you confirm it.'
    : 'Lip sync is currently unavailable.'
}

function Reassemble({ render }: GoingOnProps) {
  const studio = useVideoStudio()
  const { canGoOn } = useRender(render)
  return (
    <Toolbar>
      <Button
        size="small"
        disabled={!canGoOn}
        onClick={() => void requestRender(studio, { resume: render })}
      >
        Reassemble exact source shots
      </Button>
    </Toolbar>
  )
}
