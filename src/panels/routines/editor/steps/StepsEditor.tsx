import { useState } from 'react'
import { Button, confirmAction } from '../../../../kit/ui/index.ts'
import { plural } from '../../../../lib/text.ts'
import { useAround, useFieldError, useFields } from '../createEditedRoutine.ts'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { StepCard } from './StepCard.tsx'
import { addStep, changeStep, moveStep, removeSteps } from './steps.ts'

interface StepsEditorProps extends EditorPartProps {
  /** Opens another routine within the editor. */
  onOpen: (id: number) => void
}

/** The steps that a routine is split into. */
export function StepsEditor({ edited, personaName, onOpen }: StepsEditorProps) {
  const { steps } = useFields(edited, 'steps')
  const standalone = useAround(edited)?.standalone ?? []
  const [reusingKey, setReusingKey] = useState<string | null>(null)
  const error = useFieldError(edited, 'multistep_payload')
  return (
    <EditorSection title="Steps" hint={plural(steps.length, 'step')} initiallyOpen>
      <p className="qv-routine-muted">
        Each step is a focused specialist routine that returns its work to the parent. Steps run in
        parallel unless a step depends on another&apos;s output.
      </p>
      {error && (
        <p className="qv-field-error" data-qv-field-error="">
          {error}
        </p>
      )}
      {steps.length === 0 && (
        <p>
          No steps yet. Describe your task above and hit Generate, or click &quot;Add step&quot;
          below to start from scratch.
        </p>
      )}
      {steps.map((step, at) => (
        <StepCard
          key={step.task_key}
          step={step}
          place={at}
          steps={steps}
          standalone={standalone}
          personaName={personaName}
          isReusing={reusingKey === step.task_key}
          onReuse={(isOpen) => setReusingKey(isOpen ? step.task_key : null)}
          onChange={(part) =>
            edited.update((form) => ({ steps: changeStep(form.steps, step.task_key, part) }))
          }
          onMove={(by) =>
            edited.update((form) => ({ steps: moveStep(form.steps, step.task_key, by) }))
          }
          onRemove={() => {
            if (confirmAction(REMOVE_QUESTION))
              edited.update((form) => ({ steps: removeSteps(form.steps, [step.task_key]) }))
          }}
          onOpen={onOpen}
        />
      ))}
      <div>
        <Button
          icon="add"
          onClick={() => edited.update((form) => ({ steps: addStep(form.steps) }))}
        >
          Add step
        </Button>
      </div>
    </EditorSection>
  )
}

const REMOVE_QUESTION = 'Remove this step? Other steps that depend on it will lose the dependency.'
