import { useStore } from '../../../../kit/data/index.ts'
import { appendTranscribedText, Button, DictationButton } from '../../../../kit/ui/index.ts'
import { useRoutineFormFields } from '../routineStoreHooks.ts'
import type { SharedEditorProps } from '../EditorSection.tsx'

/**
 * Buttons for dictating the task of a routine, and for letting the assistant generate a draft of
 * the routine from it.
 */
export function RoutineDraftingButtons({
  routineStore,
  canDraft,
}: SharedEditorProps & { canDraft: boolean }) {
  const { routine_mode } = useRoutineFormFields(routineStore, 'routine_mode')
  const hasTask = useStore(routineStore, ({ form }) => form.taskDescription.trim() !== '')
  const isDrafting = useStore(
    routineStore,
    ({ draftingStatus }) => draftingStatus.state === 'generating',
  )
  const isDictating = useStore(routineStore, (state) => state.isDictating)
  return (
    <div className="qv-routine-draft-tools">
      <DictationButton
        label="Speak your description"
        address="/api/routines/transcribe"
        messages={{ reasonPrefix: 'Transcription failed: ' }}
        maxRecordingMs={Infinity}
        maxBytes={Infinity}
        transcriptionTimeoutMs={Infinity}
        disabled={isDrafting}
        onBusy={routineStore.setDictating}
        onText={(transcript) =>
          routineStore.changeForm(({ taskDescription }) => ({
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
          onClick={() => void routineStore.generateDraft()}
        >
          {routine_mode === 'multi' ? 'Suggest the steps' : 'Generate prompt'}
        </Button>
      )}
    </div>
  )
}
