import { useStore } from '../../../../kit/data/index.ts'
import { appendTranscribedText, Button, DictationButton } from '../../../../kit/ui/index.ts'
import { useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'

/**
 * Buttons for dictating the task of a routine, and for letting the assistant generate a draft of
 * the routine from it.
 */
export function RoutineDraftingButtons({
  edited,
  canDraft,
}: EditorPartProps & { canDraft: boolean }) {
  const { routine_mode } = useFields(edited, 'routine_mode')
  const hasTask = useStore(edited, ({ form }) => form.taskDescription.trim() !== '')
  const isDrafting = useStore(edited, ({ drafting }) => drafting.state === 'generating')
  const isDictating = useStore(edited, (state) => state.isDictating)
  return (
    <div className="qv-routine-draft-tools">
      <DictationButton
        label="Speak your description"
        address="/api/routines/transcribe"
        messages={{ reason: 'Transcription failed: ' }}
        maxRecordingMs={Infinity}
        maxBytes={Infinity}
        transcriptionTimeoutMs={Infinity}
        disabled={isDrafting}
        onBusy={edited.setDictating}
        onText={(transcript) =>
          edited.update(({ taskDescription }) => ({
            taskDescription: appendTranscribedText(taskDescription, transcript),
          }))
        }
      />
      {/* Don't offer drafts for a comparison. The service has created its steps, and a draft would
          replace them. */}
      {canDraft && (
        <Button
          icon="sparkles"
          busy={isDrafting}
          disabled={!hasTask || isDictating}
          onClick={() => void edited.generateDraft()}
        >
          {routine_mode === 'multi' ? 'Suggest the steps' : 'Generate prompt'}
        </Button>
      )}
    </div>
  )
}
