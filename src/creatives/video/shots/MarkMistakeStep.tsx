/*
 * Shows the saved clip of a shot in a section where a range can be marked, and stores that range
 * in the shot edit. The picker receives the range as a prop and hands back a complete new one, so
 * the edit stays the single source for both the picker and the section's hint. Without a clip, a
 * short message takes the picker's place.
 */
import { HintText, Section } from '../../../kit/ui/index.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { formatClipSeconds } from './clipTimes.ts'
import { ClipMistakeRangePicker } from './ClipMistakeRangePicker.tsx'
import type { ShotStepProps } from './ShotEditor.tsx'
import { useShotEdit } from './useEdits.ts'

/** Lets the user mark the part of the shot's saved clip that contains a mistake. */
export function MarkMistakeStep({ shotDetails, lockReason }: ShotStepProps) {
  const studio = useVideoStudio()
  // The keys match those of the edit, so a range returned by the picker can go to changeEditedShot
  // unchanged.
  const range = useShotEdit(({ focus_start, focus_end }) => ({ focus_start, focus_end }))
  const { focus_start, focus_end } = range
  // The picker is keyed by clip id, so a different clip starts with a fresh player instead of
  // inheriting the old playhead and loaded length.
  return (
    <Section
      title="2 · Mark the mistake in the clip"
      hint={
        focus_start === null
          ? 'Optional'
          : `${focus_start.toFixed(1)}–${formatClipSeconds(focus_end ?? 0)} selected`
      }
      mountOnOpen
    >
      <strong>Find the error in the original clip</strong>
      <HintText>
        Play or scrub the saved source clip. Mark the part with the mistake so Quorvin can focus its
        edit and review. Rendering still replaces the whole shot.
      </HintText>
      {shotDetails.clipId === null ? (
        <HintText>
          The saved source clip is unavailable. You can still describe the change.
        </HintText>
      ) : (
        <ClipMistakeRangePicker
          key={shotDetails.clipId}
          fileId={shotDetails.clipId}
          shot={shotDetails.index}
          sourceSeconds={shotDetails.clipSeconds}
          usedSeconds={shotDetails.shotSeconds}
          disabled={lockReason !== null}
          range={range}
          onRange={(next) => changeEditedShot(studio, next)}
        />
      )}
    </Section>
  )
}
