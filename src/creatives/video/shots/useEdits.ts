import { useState } from 'react'
import type { ShotEdit, TimelineDraft } from '../edits.ts'
import { getMaxShots, getMaxVideoSeconds } from '../options.ts'
import type { VideoRender } from '../renderRecords.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoState } from '../studio/videoState.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { PLACEHOLDER_SHOT_EDIT, PLACEHOLDER_TIMELINE_EDIT } from './initialEdits.ts'
import { DEFAULT_SECONDS } from './shotLength.ts'
import type { TimelineLimits } from './timelineRules.ts'

/** Returns a part of the open shot edit. Example: `useShotEdit(({ caption }) => caption)`. */
export const useShotEdit = <Picked>(pick: (edit: ShotEdit) => Picked): Picked =>
  useVideo(({ shotEdit }) => pick(shotEdit?.current ?? PLACEHOLDER_SHOT_EDIT))

export const useTimelineEdit = <Picked>(pick: (edit: TimelineDraft) => Picked): Picked =>
  useVideo(({ timelineEdit }) => pick(timelineEdit?.current ?? PLACEHOLDER_TIMELINE_EDIT))

/** Returns the limits for the open edit of this movie's timeline. */
export const useTimelineLimits = (render: VideoRender): TimelineLimits =>
  useVideo(({ options, timelineEdit }) => {
    const { shots = [], seconds = 0 } = getRenderPlan(render) ?? {}
    const editedShot = shots.find(({ index }) => index === timelineEdit?.current.shot)
    return {
      shotSeconds: editedShot?.seconds || DEFAULT_SECONDS,
      movieSeconds: seconds,
      maxMovieSeconds: getMaxVideoSeconds(options),
      shotCount: shots.length,
      maxShots: getMaxShots(options),
    }
  })

const getOpenShotOrTimelineEdit = ({ shotEdit, timelineEdit }: VideoState) =>
  (shotEdit ?? timelineEdit)?.current

/**
 * Like `useState`, but the value is reset when the user opens another shot or changes the edit.
 * Used for error messages, for example.
 */
export function useStateUntilEditChanges<Value>(): [Value | null, (value: Value | null) => void] {
  const studio = useVideoStudio()
  const [stored, setStored] = useState<{ edit: unknown; value: Value | null } | null>(null)
  // Each change of an edit creates a new object.
  const isSame = useVideo((state) => stored?.edit === getOpenShotOrTimelineEdit(state))
  return [
    stored && isSame ? stored.value : null,
    (value) => setStored({ edit: getOpenShotOrTimelineEdit(studio.getState()), value }),
  ]
}

/** Returns why the editors for shots and the timeline are disabled, or null if they aren't. */
export function useShotEditLockReason(isUploading: boolean): string | null {
  const { busy, isStillPreviewPending } = useVideo((state) => ({
    busy: state.busy,
    isStillPreviewPending: Boolean(state.stillPreview?.pendingSince),
  }))
  const dirty = useBriefState((state) => state.dirty)
  if (busy || dirty)
    return 'Save or discard any unsaved Brief changes, or wait for the current action to finish.'
  if (isStillPreviewPending) return 'Wait for the still preview before changing references.'
  return isUploading ? 'Uploading your reference…' : null
}
