import { useState } from 'react'
import { useStore } from '../../../../kit/data/index.ts'
import { Button, HintText } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { useRoutineFieldError } from '../routineStoreHooks.ts'
import { EditorSection, type SharedEditorProps } from '../EditorSection.tsx'
import { StepCard } from './StepCard.tsx'
import { appendEmptyStep } from './steps.ts'

interface StepsEditorProps extends Pick<SharedEditorProps, 'routineStore'> {
  /** Opens the routine that a step reuses, on top of this editor. */
  onOpenRoutine: (id: number) => void
}

/** The steps of a multi-step routine. */
export function StepsEditor({ routineStore, onOpenRoutine }: StepsEditorProps) {
  const keys = useStore(routineStore, ({ form }) => form.steps.map(({ task_key }) => task_key))
  /** The step for which the user is choosing an existing routine. Only one picker can be open. */
  const [openPickerKey, setOpenPickerKey] = useState<string | null>(null)
  const error = useRoutineFieldError(routineStore, 'multistep_payload')
  return (
    <EditorSection title="Steps" hint={formatCountWithNoun(keys.length, 'step')} initiallyOpen>
      <HintText>
        Each step is a focused specialist routine that returns its work to the parent. Steps run in
        parallel unless a step depends on another&apos;s output.
      </HintText>
      {error && (
        <p className="qv-field-error" data-qv-field-error="">
          {error}
        </p>
      )}
      {keys.length === 0 && (
        <p>
          No steps yet. Describe your task above and hit Generate, or click &quot;Add step&quot;
          below to start from scratch.
        </p>
      )}
      {keys.map((key, index) => (
        <StepCard
          key={key}
          routineStore={routineStore}
          taskKey={key}
          index={index}
          isLast={index === keys.length - 1}
          isPickerOpen={openPickerKey === key}
          onPickerToggle={(isOpen) => setOpenPickerKey(isOpen ? key : null)}
          onOpenRoutine={onOpenRoutine}
        />
      ))}
      <div>
        <Button
          icon="add"
          onClick={() =>
            routineStore.changeForm((form) => ({ steps: appendEmptyStep(form.steps) }))
          }
        >
          Add step
        </Button>
      </div>
    </EditorSection>
  )
}
