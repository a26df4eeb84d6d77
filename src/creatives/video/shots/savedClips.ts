/*
 * Lists the clips in a movie's production data and labels each from the planned shot with the same
 * number. Without production data the list is empty.
 */
import { shortenText } from '../../../lib/text.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import { DEFAULT_SECONDS } from './shotLength.ts'

/** Returns the saved clips of a movie with their shot numbers and labels. */
export function getSavedClips(render: VideoRender) {
  // A clip without a planned shot is still listed, under a generic label.
  const shots = getRenderPlan(render)?.shots ?? []
  return (render.production?.clip_files ?? []).map((clip) => {
    const shot = shots.find(({ index }) => index === clip.shot)
    return {
      shot: clip.shot,
      fileId: clip.file_id,
      seconds: clip.seconds || DEFAULT_SECONDS,
      label: shot ? describeShot(shot) : `Saved source clip ${clip.shot}`,
    }
  })
}

/**
 * Rounds the end time, not the length: start 2.5 and 2.4 seconds give "3–5s". A blank prompt
 * becomes "Scene".
 */
function describeShot({ start, seconds, prompt }: PlanShot): string {
  const description = shortenText(prompt.replaceAll(/\s+/g, ' ').trim(), 85) || 'Scene'
  return `${Math.round(start)}–${Math.round(start + (seconds || DEFAULT_SECONDS))}s · ${description}`
}
