import { useState } from 'react'
import { useStore } from '../../../../kit/data/index.ts'
import { Button, HintText } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { useRoutineFieldError } from '../useEditedRoutine.ts'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { StepCard } from './StepCard.tsx'
import { appendEmptyStep } from './steps.ts'

interface StepsEditorProps extends Pick<EditorPartProps, 'edited'> {
  /** Opens the routine that a step reuses, on top of this editor. */
  onOpen: (id: number) => void
}

/** The steps of a multi-step routine. */
export function StepsEditor({ edited, onOpen }: StepsEditorProps) {
  const keys = useStore(edited, ({ form }) => form.steps.map(({ task_key }) => task_key))
  const [openPickerKey, setOpenPickerKey] = useState<string | null>(null)
  const error = useRoutineFieldError(edited, 'multistep_payload')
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
      {keys.map((key, at) => (
        <StepCard
          key={key}
          edited={edited}
          taskKey={key}
          index={at}
          isLast={at === keys.length - 1}
          isPickerOpen={openPickerKey === key}
          onPickerToggle={(isOpen) => setOpenPickerKey(isOpen ? key : null)}
          onOpen={onOpen}
        />
      ))}
      <div>
        <Button
          icon="add"
          onClick={() => edited.update((form) => ({ steps: appendEmptyStep(form.steps) }))}
        >
          Add step
        </Button>
      </div>
    </EditorSection>
  )
}
