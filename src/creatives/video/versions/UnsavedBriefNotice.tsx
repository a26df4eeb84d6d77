import { Button, Notice, Toolbar } from '../../../kit/ui/index.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { openVideo } from '../studio/openVideo.ts'
import { queueVideoBriefSave } from '../studio/saveVideoBrief.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'

/**
 * Asks the user to save or discard their changes to the video brief, because the movie can only be
 * edited if the brief has no unsaved changes.
 */
export function UnsavedBriefNotice() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const { dirty, savedId } = useBriefState((state) => ({
    dirty: state.dirty,
    savedId: state.saved?.id,
  }))
  if (!dirty) return null
  return (
    <Notice>
      <strong>Save or discard your planning draft to edit this movie.</strong>
      <p>
        Brief or Storyboard changes are unsaved. The finished version and its source shots are still
        available.
      </p>
      <Toolbar>
        <SaveButton
          tone="secondary"
          size="small"
          busy={busy}
          onClick={() => void queueVideoBriefSave(studio)}
        >
          Save Brief & Storyboard
        </SaveButton>
        {savedId && (
          <Button
            size="small"
            tone="quiet"
            disabled={busy}
            onClick={() => void openVideo(studio, savedId)}
          >
            Discard draft / reload
          </Button>
        )}
      </Toolbar>
    </Notice>
  )
}
