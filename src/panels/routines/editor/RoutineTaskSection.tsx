import { useStore } from '../../../kit/data/index.ts'
import { HelpPopover, NumberField, Section, TextAreaField } from '../../../kit/ui/index.ts'
import { RoutineDraftingButtons } from './drafting/RoutineDraftingButtons.tsx'
import { RoutineDraftStatus } from './drafting/RoutineDraftStatus.tsx'
import { EditorSection, type SharedEditorProps } from './EditorSection.tsx'
import { useRoutineFieldError, useRoutineFormFields } from './routineStoreHooks.ts'

/**
 * Fields for the task in the user's own words, and for the instructions that the assistant writes
 * from it.
 */
export function RoutineTaskSection({ routineStore, personaName }: SharedEditorProps) {
  const {
    shape,
    is_conformance_recipe: isExistingComparison,
    compare_user_instructions: comparisonInstructions,
  } = useRoutineFormFields(
    routineStore,
    'shape',
    'is_conformance_recipe',
    'compare_user_instructions',
  )
  return (
    <EditorSection title={`What should ${personaName} do?`} initiallyOpen>
      {isExistingComparison && comparisonInstructions && (
        <div className="qv-routine-quote">
          <strong>Your instructions</strong>
          <p>{comparisonInstructions}</p>
        </div>
      )}
      <RoutineDraftStatus routineStore={routineStore} personaName={personaName} />
      <TaskDescriptionField routineStore={routineStore} personaName={personaName} />
      <RoutineDraftingButtons
        routineStore={routineStore}
        personaName={personaName}
        canDraft={!isExistingComparison}
      />
      <AssistantInstructionsField routineStore={routineStore} personaName={personaName} />
      {shape === 'multi' && (
        <MultiStepPromptFields routineStore={routineStore} personaName={personaName} />
      )}
    </EditorSection>
  )
}

function TaskDescriptionField({ routineStore, personaName }: SharedEditorProps) {
  const { taskDescription } = useRoutineFormFields(routineStore, 'taskDescription')
  const isDrafting = useStore(
    routineStore,
    ({ draftingStatus }) => draftingStatus.state === 'generating',
  )
  return (
    <TextAreaField
      label="Describe the task in your own words"
      assistantFieldName="form.taskDescription"
      rows={6}
      required
      readOnly={isDrafting}
      placeholder="Describe the task in your own words, or tap the microphone to speak it out loud…"
      help={
        <HelpPopover expandsInPlace className="qv-auto-help">
          <p>
            Be specific. Tell {personaName} what a good result looks like and what to skip.{' '}
            <strong>Example:</strong> “Check the top financial news every morning. Focus on Bitcoin
            and S&amp;P 500. Skip sports and celebrity news. Give me 3 things to watch for today.”
          </p>
        </HelpPopover>
      }
      // The prompt is generated from this text, so its errors belong here.
      error={useRoutineFieldError(routineStore, 'system_prompt')}
      value={taskDescription}
      onChange={(text) => routineStore.changeForm({ taskDescription: text })}
    />
  )
}

function AssistantInstructionsField({ routineStore, personaName }: SharedEditorProps) {
  const { system_prompt } = useRoutineFormFields(routineStore, 'system_prompt')
  // Keep the field visible if the user empties it.
  const hadInstructions = useStore(routineStore, ({ savedForm }) => savedForm.system_prompt !== '')
  if (!system_prompt && !hadInstructions) return null
  return (
    <Section
      title={`Advanced: view ${personaName}'s instructions`}
      hidesTitleFromAssistant
      mountOnOpen
    >
      <TextAreaField
        label={`${personaName}'s instructions`}
        hideLabel
        className="qv-routine-prompt"
        assistantFieldName="form.system_prompt"
        rows={8}
        help="Power users can edit this directly. Normal flow: edit the description above and hit Generate prompt again."
        value={system_prompt}
        onChange={(text) => routineStore.changeForm({ system_prompt: text })}
      />
    </Section>
  )
}

function MultiStepPromptFields({ routineStore, personaName }: SharedEditorProps) {
  const { decomposition_prompt, synthesis_prompt, parent_max_iterations } = useRoutineFormFields(
    routineStore,
    'decomposition_prompt',
    'synthesis_prompt',
    'parent_max_iterations',
  )
  // Keep the fields visible if the user empties them.
  const hadPrompts = useStore(
    routineStore,
    ({ savedForm }) => savedForm.decomposition_prompt !== '' || savedForm.synthesis_prompt !== '',
  )
  const fieldErrors = useStore(routineStore, (state) => state.fieldErrors)
  if (!decomposition_prompt && !synthesis_prompt && !hadPrompts) return null
  return (
    <Section
      title={`Advanced: how ${personaName} splits and combines the work`}
      hidesTitleFromAssistant
      mountOnOpen
    >
      <TextAreaField
        label="Decomposition prompt"
        className="qv-routine-prompt"
        assistantFieldName="form.decomposition_prompt"
        rows={6}
        help={`How ${personaName} splits each user request into per-step prompts at runtime. Reusable across many runs — don't reference today's specific request.`}
        error={fieldErrors['decomposition_prompt']}
        value={decomposition_prompt}
        onChange={(text) => routineStore.changeForm({ decomposition_prompt: text })}
      />
      <TextAreaField
        label="Synthesis prompt"
        className="qv-routine-prompt"
        assistantFieldName="form.synthesis_prompt"
        rows={6}
        help={
          <>
            How step outputs are combined into the final deliverable. Reference step outputs as{' '}
            <code>{'{{step_task_key}}_output'}</code> and the user&apos;s request as{' '}
            <code>{'{{user_request}}'}</code>.
          </>
        }
        error={fieldErrors['synthesis_prompt']}
        value={synthesis_prompt}
        onChange={(text) => routineStore.changeForm({ synthesis_prompt: text })}
      />
      <NumberField
        label="If a reviewer asks for fixes, how many times should the work be redone?"
        assistantFieldName="form.parent_max_iterations"
        min={1}
        max={5}
        checksRangeOnBlur
        valueIfEmpty={3}
        help={`Only matters when at least one step is set to "Reviews other steps' work." More attempts cost more but produce higher-quality output. 3 is a sensible default. (1 = no rework, just one pass; 5 = max)`}
        value={parent_max_iterations}
        onChange={(count) => routineStore.changeForm({ parent_max_iterations: count })}
      />
    </Section>
  )
}
