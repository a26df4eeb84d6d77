import { useStore } from '../../../../kit/data/index.ts'
import {
  Button,
  ImageProgress,
  Notice,
  ActionError,
  useAnnounceStateChange,
} from '../../../../kit/ui/index.ts'
import { useRoutineFormFields } from '../routineStoreHooks.ts'
import type { SharedEditorProps } from '../EditorSection.tsx'

/**
 * Shows that the assistant is generating a draft, that the draft is finished, or why the task can't
 * be set up.
 */
export function RoutineDraftStatus({ routineStore, personaName }: SharedEditorProps) {
  const { state, reason, alternatives } = useStore(
    routineStore,
    ({ draftingStatus }) => draftingStatus,
  )
  const { routine_mode } = useRoutineFormFields(routineStore, 'routine_mode')
  if (state === 'generating')
    return (
      <ImageProgress
        label={
          routine_mode === 'multi'
            ? `Suggesting steps… ${personaName} is breaking your task into specialist steps. This usually takes 10–30 seconds.`
            : `Drafting prompt… ${personaName} is drafting a system prompt. Usually 5–10 seconds.`
        }
      />
    )
  if (state === 'generated')
    return (
      <Notice tone="success">
        {personaName} rewrote your description into a prompt.{' '}
        <Button tone="quiet" size="small" onClick={routineStore.revertDraft}>
          Revert
        </Button>
        <Button tone="quiet" size="small" onClick={() => void routineStore.generateDraft()}>
          Regenerate
        </Button>
      </Notice>
    )
  if (state === 'failed')
    return (
      <ActionError onDismiss={routineStore.dismissFailure}>
        <strong>I can&apos;t set this up as described.</strong>
        <p>{reason}</p>
        {alternatives.length > 0 && (
          <>
            <p>Try one of these instead:</p>
            <ul>
              {alternatives.map((label) => (
                <li key={label}>
                  <Button
                    tone="quiet"
                    size="small"
                    onClick={() => routineStore.chooseAlternative(label)}
                  >
                    {label}
                  </Button>
                </li>
              ))}
            </ul>
          </>
        )}
      </ActionError>
    )
  return null
}

/**
 * Tells the user that the assistant suggests a routine with several steps. Only shown if the user
 * has selected the routine type "Auto".
 */
export function MultiStepSuggestionNotice({ routineStore, personaName }: SharedEditorProps) {
  const isShown = useStore(routineStore, ({ draftingStatus }) => draftingStatus.suggestsMultiStep)
  useAnnounceStateChange(isShown, isShown && 'This is a multi-step task.')
  if (!isShown) return null
  return (
    <Notice tone="info" onDismiss={routineStore.dismissMultiStepSuggestion}>
      <strong>{personaName} thinks this is a multi-step task.</strong> Proposing a parent routine
      plus specialist steps that work in parallel. Review and edit each below — or{' '}
      <Button
        tone="quiet"
        size="small"
        className="qv-routine-in-text"
        onClick={() => routineStore.changeForm({ routine_mode: 'single', shape: 'single' })}
      >
        switch to Single
      </Button>{' '}
      if you&apos;d rather.
    </Notice>
  )
}
