import { bindFields } from '../../../../kit/data/index.ts'
import {
  Badge,
  Chips,
  HintText,
  Section,
  TextAreaField,
  TextField,
} from '../../../../kit/ui/index.ts'
import { DocumentBindingPicker } from '../documents/DocumentBindingPicker.tsx'
import type { RoutineStore } from '../createRoutineStore.ts'
import type { RoutineStep } from '../form.ts'

export interface StepFieldsProps {
  routineStore: RoutineStore
  step: RoutineStep
  onChange: (part: Partial<RoutineStep>) => void
}

/** Fields for the name, description, document and instructions of a step. */
export function RoutineStepFields({ routineStore, step, onChange }: StepFieldsProps) {
  const { allowed_tools } = step
  // Each `assistantFieldName` is agreed with the service, even if several fields have the same. It
  // has to come after `getFieldProps`, to replace the name that this function returns.
  const getFieldProps = bindFields(step, onChange)
  return (
    <>
      <TextField
        label="Step name"
        maxLength={160}
        placeholder="e.g. Pull weekly Jira status"
        {...getFieldProps('name')}
        assistantFieldName="value"
      />
      <TextField
        label="What this step does"
        maxLength={500}
        placeholder="One-line summary of this step's contribution"
        {...getFieldProps('description')}
        assistantFieldName="value"
      />
      {allowed_tools.length > 0 && (
        <div>
          <HintText>
            Tools this step uses. You can adjust this step’s tools by editing it directly after
            creation.
          </HintText>
          <Chips>
            {allowed_tools.map((key) => (
              <Badge key={key}>{key}</Badge>
            ))}
          </Chips>
        </div>
      )}
      {allowed_tools.includes('review_document') && (
        <DocumentBindingPicker routineStore={routineStore} binding={step} onChange={onChange} />
      )}
      <Section title="Advanced: view this step's instructions" hidesTitleFromAssistant mountOnOpen>
        <TextAreaField
          label="Step instructions"
          hideLabel
          className="qv-routine-prompt"
          rows={5}
          help="The step's specialized role briefing."
          {...getFieldProps('system_prompt')}
          assistantFieldName="step.system_prompt"
        />
      </Section>
    </>
  )
}
