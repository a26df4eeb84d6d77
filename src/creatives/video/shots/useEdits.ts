import { useState } from 'react'
import type { ShotEdit, TimelineDraft } from '../edits.ts'
import { getMaxVideoSeconds } from '../options.ts'
import type { VideoRender } from '../renderRecords.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoState } from '../studio/videoState.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { CLOSED_SHOT, CLOSED_TIMELINE } from './openEdits.ts'
import type { TimelineLimits } from './timelineRules.ts'

/** Returns a part of the open shot edit. Example: `useShotEdit(({ caption }) => caption)`. */
export const useShotEdit = <Picked>(pick: (edit: ShotEdit) => Picked): Picked =>
  useVideo(({ shotEdit }) => pick(shotEdit?.current ?? CLOSED_SHOT))

export const useTimelineEdit = <Picked>(pick: (edit: TimelineDraft) => Picked): Picked =>
  useVideo(({ timelineEdit }) => pick(timelineEdit?.current ?? CLOSED_TIMELINE))

/** Length in seconds to assume for a shot whose length is unknown. */
const DEFAULT_SHOT_SECONDS = 4
/** The limit to assume until the service has reported one. */
const DEFAULT_MAX_SHOTS = 12

/** Returns the limits for the open edit of this movie's timeline. */
export const useTimelineLimits = (render: VideoRender): TimelineLimits =>
  useVideo(({ options, timelineEdit }) => {
    const { shots = [], seconds = 0 } = getRenderPlan(render) ?? {}
    const editedShot = shots.find(({ index }) => index === timelineEdit?.current.shot)
    return {
      shotSeconds: editedShot?.seconds || DEFAULT_SHOT_SECONDS,
      movieSeconds: seconds,
      maxMovieSeconds: getMaxVideoSeconds(options),
      count: shots.length,
      maxShots: options?.max_shots ?? DEFAULT_MAX_SHOTS,
    }
  })

const getOpenMovieEdit = ({ shotEdit, timelineEdit }: VideoState) =>
  (shotEdit ?? timelineEdit)?.current

/**
 * Like `useState`, but the value is reset when the user opens another shot or changes the edit.
 * Used for error messages, for example.
 */
export function useStateUntilMovieEditChanges<Value>(): [
  Value | null,
  (value: Value | null) => void,
] {
  const studio = useVideoStudio()
  const [stored, setStored] = useState<{ edit: unknown; value: Value | null } | null>(null)
  const isSame = useVideo((state) => stored?.edit === getOpenMovieEdit(state))
  return [
    stored && isSame ? stored.value : null,
    (value) => setStored({ edit: getOpenMovieEdit(studio.getState()), value }),
  ]
}

/** Returns why the editors for shots and the timeline are disabled, or null if they aren't. */
export function useShotEditLockReason(isUploading: boolean): string | null {
  const { busy, isStillPending } = useVideo((state) => ({
    busy: state.busy,
    isStillPending: Boolean(state.still?.requestedAt),
  }))
  const dirty = useBrief((brief) => brief.dirty)
  if (busy || dirty)
    return 'Save or discard any unsaved Brief changes, or wait for the current action to finish.'
  if (isStillPending) return 'Wait for the still preview before changing references.'
  return isUploading ? 'Uploading your reference…' : null
}
