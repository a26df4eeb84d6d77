import { useStore } from '../../../../kit/data/index.ts'
import { addSpoken, Button, DictationButton } from '../../../../kit/ui/index.ts'
import { useFields } from '../createEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'

/** Speaks the task in place of typing it, and lets the assistant draft the rest. */
export function DraftingTools({ edited, mayDraft }: EditorPartProps & { mayDraft: boolean }) {
  const { routine_mode } = useFields(edited, 'routine_mode')
  const hasTask = useStore(edited, ({ form }) => form.taskDescription.trim() !== '')
  const isDrafting = useStore(edited, ({ drafting }) => drafting.state === 'generating')
  const isSpeaking = useStore(edited, (state) => state.isSpeaking)
  return (
    <div className="qv-routine-draft-tools">
      <DictationButton
        label="Speak your description"
        address="/api/routines/transcribe"
        words={{ reason: 'Transcription failed: ' }}
        longestMs={Infinity}
        largestBytes={Infinity}
        answerWithinMs={Infinity}
        disabled={isDrafting}
        onBusy={edited.setSpeaking}
        onText={(said) =>
          edited.update(({ taskDescription }) => ({
            taskDescription: addSpoken(taskDescription, said),
          }))
        }
      />
      {/* The steps of a comparison are the service's: they read its documents. */}
      {mayDraft && (
        <Button
          icon="sparkles"
          busy={isDrafting}
          disabled={!hasTask || isSpeaking}
          onClick={() => void edited.draft()}
        >
          {routine_mode === 'multi' ? 'Suggest the steps' : 'Generate prompt'}
        </Button>
      )}
    </div>
  )
}
