import { bindFields, useStore } from '../../../../kit/data/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { CheckboxGroupField, HintText, RadioField, Section } from '../../../../kit/ui/index.ts'
import type { RoutineStore } from '../createRoutineStore.ts'
import type { RoutineStep } from '../form.ts'
import type { StepFieldsProps } from './RoutineStepFields.tsx'

/**
 * Fields for the role of a step, and for the other steps that it reviews or waits for. The values
 * of `assistantFieldName` are agreed with the service. Some look like code, but they are never
 * evaluated.
 */
export function StepDependenciesAndReviews({ routineStore, step, onChange }: StepFieldsProps) {
  const { task_key, step_role, reviews, depends_on } = step
  const isReviewer = step_role === 'reviewer'
  const otherStepOptions = useStepSelectOptions(
    routineStore,
    (other) => other.task_key !== task_key,
  )
  const otherWorkerOptions = useStepSelectOptions(
    routineStore,
    (other) => other.task_key !== task_key && other.step_role !== 'reviewer',
  )
  const getFieldProps = bindFields(step, onChange)
  return (
    <>
      <RadioField
        label="Role in the routine"
        options={ROLES}
        value={step_role}
        onChange={(role) =>
          onChange({ step_role: role, ...(role === 'worker' && { reviews: [] }) })
        }
      />
      {isReviewer && otherWorkerOptions.length === 0 && (
        <HintText>
          No worker steps available to review yet. Add at least one worker step first.
        </HintText>
      )}
      {isReviewer && otherWorkerOptions.length > 0 && (
        <>
          <CheckboxGroupField
            label="Which steps does this review?"
            options={otherWorkerOptions}
            help="Pick the worker step(s) whose output this reviewer checks. The reviewer will run after those steps complete."
            {...getFieldProps('reviews')}
            assistantFieldName="step.reviews.includes(other.task_key)"
          />
          {reviews.length === 0 && (
            <p className="qv-routine-warning">
              <UiIcon name="warning" className="qv-text-icon" /> Pick at least one step for the
              reviewer to check, or change its role to &quot;Does the work&quot;.
            </p>
          )}
        </>
      )}
      {otherStepOptions.length > 0 && (
        <Section
          className="qv-section-quiet"
          title={
            depends_on.length > 0
              ? `Waits for: ${depends_on.join(', ')}`
              : 'Runs independently (no dependencies)'
          }
          hidesTitleFromAssistant
          mountOnOpen
        >
          <CheckboxGroupField
            label="Steps that must finish first"
            options={otherStepOptions}
            help="Check any other steps that must complete before this one starts. Most steps run in parallel — only check dependencies when a step truly needs another's output."
            {...getFieldProps('depends_on')}
            assistantFieldName="step.depends_on.includes(other.task_key)"
          />
        </Section>
      )}
    </>
  )
}

/**
 * Returns other steps of the routine as options of a select field. The component only re-renders
 * when the names of these steps change, not with every edit.
 */
function useStepSelectOptions(
  routineStore: RoutineStore,
  isIncluded: (step: RoutineStep) => boolean,
) {
  // `useStore` compares the fields of an object, but not the objects in a list.
  const names = useStore(routineStore, ({ form }) =>
    Object.fromEntries(
      form.steps.filter(isIncluded).map(({ task_key, name }) => [task_key, name || task_key]),
    ),
  )
  return Object.entries(names).map(([value, label]) => ({ value, label }))
}

const ROLES = [
  {
    value: 'worker',
    label: 'Does the work',
    help: 'researches, summarizes, fetches data, writes',
    assistantFieldName: "step.step_role === 'worker'",
  },
  {
    value: 'reviewer',
    label: "Reviews other steps' work",
    help: 'checks for errors and gaps, sends back for fixes if needed',
    assistantFieldName: "step.step_role === 'reviewer'",
  },
] as const
