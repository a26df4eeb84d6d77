/*
 * Generates one still image of the edited shot and lets the user turn it into a reference for the
 * new footage. The `stillPreview` object in the studio store drives everything: while
 * `pendingSince` is set, the step polls for the result and shows the elapsed time, and a `fileId`
 * brings up the finished image. Selecting the image updates two parts of the store, the mode in
 * `stillPreview` and the references in the shot edit, which have to stay in step.
 */
import { useClock, usePoll } from '../../../kit/data/index.ts'
import { Button, HintText, ActionError, Section, Spinner, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import type { ShotEdit } from '../edits.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import type { CheckLengthOrShowError } from './ShotEditor.tsx'
import { getStillReferenceError, getChangesToUseStill } from './shotReferences.ts'
import { requestStillPreview } from './requestStillPreview.ts'
import { refreshStillPreviewStatus, stopWaitingForStillPreview } from './stillPreviewStatus.ts'
import { useShotEdit, useStateUntilEditChanges } from './useEdits.ts'

interface StillStepProps {
  lockReason: string | null
  checkLengthOrShowError: CheckLengthOrShowError
}

const POLL_MS = 8000

/** Lets the user generate a still image of the edited shot, before any footage is generated. */
export function StillPreviewStep({ lockReason, checkLengthOrShowError }: StillStepProps) {
  const studio = useVideoStudio()
  // Without a preview, these defaults describe an idle step: nothing pending, no error and no
  // image. `error` and `fileId` are independent of `pendingSince`, so an image can be on screen
  // while another one is pending.
  const { pendingSince, error, fileId } = useVideo(({ stillPreview }) => ({
    pendingSince: stillPreview?.pendingSince ?? null,
    error: stillPreview?.error ?? '',
    fileId: stillPreview?.fileId ?? null,
  }))
  // Uses the same minimum as `MIN_CHARACTERS` in the prompt step, but here it merely selects the
  // hint. A short or empty description doesn't disable the button, because the saved direction of
  // the shot is used then.
  const isDescribed = useShotEdit(({ direction }) => direction.trim().length >= 3)
  // Polls while an image is pending and stops once `pendingSince` is null again. It checks on the
  // existing request and doesn't start another one.
  usePoll((signal) => refreshStillPreviewStatus(studio, signal), {
    everyMs: POLL_MS,
    enabled: pendingSince !== null,
    // Ends the waiting state when polling gives up. Otherwise `pendingSince` would stay set, and
    // with it the spinner and the disabled "Close editor" button.
    onConnectionLost: () => stopWaitingForStillPreview(studio),
  })
  return (
    <Section
      title="6 · Preview the proposed look"
      hint={pendingSince === null ? 'Optional · one image generation' : 'Generating image…'}
    >
      <HintText>
        One newly generated still is shown before any video is made. It uses your description,
        selected visual references and saved scene. A marked error range is context only; this is
        not a preview of motion in that range.
      </HintText>
      <Toolbar>
        <Button
          size="small"
          disabled={lockReason !== null}
          onClick={() => {
            // An invalid length is reported at its field in the first step, and no image is
            // requested.
            if (checkLengthOrShowError()) void requestStillPreview(studio)
          }}
        >
          {pendingSince === null ? 'Generate still preview' : 'Still preview in progress…'}
        </Button>
        <HintText as="span" role="status">
          {lockReason ?? (isDescribed ? USES_EDITED_DIRECTION : USES_SAVED_DIRECTION)}
        </HintText>
      </Toolbar>
      {pendingSince !== null && <StillPreviewProgress startedAt={pendingSince} />}
      <ActionError>{error}</ActionError>
      {fileId !== null && <FinishedStillPreview fileId={fileId} isLocked={lockReason !== null} />}
    </Section>
  )
}

const USES_EDITED_DIRECTION = 'Uses your edited direction and selected references.'
const USES_SAVED_DIRECTION =
  'Uses the saved shot direction and your selected references. Add a description above if you want other changes.'

function StillPreviewProgress({ startedAt }: { startedAt: number }) {
  // Both times are in milliseconds: 61,900 ms after the start gives 61 seconds, which also
  // switches to the longer waiting message. If the clock value is slightly older than the start,
  // say by 300 ms, the result is 0 instead of -1.
  const seconds = useClock(1000, (now) => Math.max(0, Math.floor((now - startedAt) / 1000)))
  return (
    <div className="qv-still-waiting">
      <Spinner />
      <span>Preparing the still preview · {seconds}s elapsed</span>
      <HintText as="span" role="status">
        {seconds < 60
          ? 'The image provider is working.'
          : 'Still checking this image request. No second request is sent automatically.'}
      </HintText>
    </div>
  )
}

/**
 * Derived from the edit, so the modes offered here can't include a value that the edit doesn't
 * allow.
 */
type ReferenceMode = ShotEdit['reference_mode']

/** Shows the generated image, and lets the user select it as a reference for the shot. */
function FinishedStillPreview({ fileId, isLocked }: { fileId: number; isLocked: boolean }) {
  const studio = useVideoStudio()
  const [selectionError, setSelectionError] = useStateUntilEditChanges<string>()
  const { message, referenceMode } = useVideo(({ stillPreview }) => ({
    message: stillPreview?.message ?? '',
    referenceMode: stillPreview?.referenceMode ?? null,
  }))
  const selectStillAsReference = (newMode: ReferenceMode) => {
    // Reads the store at the time of the click. Nothing is selected if the edit or the preview is
    // gone, or if a new image is being generated, as that would replace this one.
    const { shotEdit, stillPreview } = studio.getState()
    if (!shotEdit || !stillPreview || stillPreview.pendingSince) return
    // Validates the combination of edit, image and mode before anything is stored. On an error,
    // both the preview and the edit keep their earlier selection.
    const error = getStillReferenceError(shotEdit.current, fileId, newMode)
    setSelectionError(error)
    if (error) return
    // Marks the chosen mode for the buttons and clears an old error of the preview. The spread
    // keeps the other fields, such as `fileId`, without which the image would disappear.
    studio.setState({ stillPreview: { ...stillPreview, referenceMode: newMode, error: '' } })
    // Puts the still into the references of the edit. `keepsPreview` is needed because this change
    // comes from the preview itself, which should remain visible with its selected mode.
    changeEditedShot(studio, getChangesToUseStill(shotEdit.current, fileId, newMode), {
      keepsPreview: true,
    })
  }
  return (
    <div className="qv-still">
      <strong>Still preview ready · review the proposed look</strong>
      <StudioMediaPlayer fileId={fileId} kind="image" label="Draft frame" />
      {message && <HintText>{message}</HintText>}
      <Toolbar>
        {REFERENCE_MODES.map(({ value, label, selectedLabel }) => (
          <Button
            key={value}
            size="small"
            icon={referenceMode === value ? 'check' : undefined}
            aria-pressed={referenceMode === value}
            disabled={isLocked}
            onClick={() => selectStillAsReference(value)}
          >
            {referenceMode === value ? selectedLabel : label}
          </Button>
        ))}
      </Toolbar>
      <ActionError>{selectionError}</ActionError>
      {referenceMode && (
        <HintText role="status">
          {referenceMode === 'first_frame'
            ? 'Selected as this shot’s exact starting frame.'
            : 'Selected as an additional visual reference for this shot. This guides the new video; it does not lock the opening frame or guarantee identical artwork.'}{' '}
          The current movie has not changed. Review the changes below and regenerate the clip to
          apply it.
        </HintText>
      )}
    </div>
  )
}

/**
 * The buttons appear in this order. The message for a selected still treats any mode other than
 * `first_frame` as an additional reference, so a further mode needs its own text there.
 */
const REFERENCE_MODES: readonly { value: ReferenceMode; label: string; selectedLabel: string }[] = [
  { value: 'first_frame', label: 'Animate this frame', selectedLabel: 'Frame selected' },
  {
    value: 'subject',
    label: 'Use as visual reference',
    selectedLabel: 'Visual reference selected',
  },
]
