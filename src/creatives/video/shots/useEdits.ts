import { useState } from 'react'
import type { ShotEdit, TimelineDraft } from '../edits.ts'
import type { VideoState } from '../studio/videoState.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { CLOSED_SHOT, CLOSED_TIMELINE } from './openEdits.ts'

/** Returns a part of the open shot edit. Example: `useShotEdit(({ caption }) => caption)`. */
export const useShotEdit = <Picked>(pick: (edit: ShotEdit) => Picked): Picked =>
  useVideo(({ shotEdit }) => pick(shotEdit?.current ?? CLOSED_SHOT))

export const useTimelineEdit = <Picked>(pick: (edit: TimelineDraft) => Picked): Picked =>
  useVideo(({ timelineEdit }) => pick(timelineEdit?.current ?? CLOSED_TIMELINE))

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
  const { busy, isAsked } = useVideo((state) => ({
    busy: state.busy,
    isAsked: Boolean(state.still?.requestedAt),
  }))
  const dirty = useBrief((brief) => brief.dirty)
  if (busy || dirty)
    return 'Save or discard any unsaved Brief changes, or wait for the current action to finish.'
  if (isAsked) return 'Wait for the still preview before changing references.'
  return isUploading ? 'Uploading your reference…' : null
}
