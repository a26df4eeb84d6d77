/*
 * Renders the type, folder, date and tag inputs of a plan as controlled fields. The parent owns
 * the values: `bindFields` connects each input to them by name, and edits return through
 * `onChange` as partial objects for the parent to merge.
 */
import { bindFields } from '../../../kit/data/index.ts'
import { SelectField, TextField, type SelectOption } from '../../../kit/ui/index.ts'
import type { PlanFolder } from '../plans.ts'

interface PlanProperties {
  plan_type: string
  start_date: string
  end_date: string
  folder_id: number | null
  tags: string
}

interface PlanPropertyFieldsProps {
  values: PlanProperties
  onChange: (part: Partial<PlanProperties>) => void
  folders: readonly PlanFolder[]
  types: readonly SelectOption[]
  assistantFieldNames: Record<keyof PlanProperties, string>
  disabled?: boolean
}

/** Fields for the type, folder, dates and tags of a plan. */
export function PlanPropertyFields(props: PlanPropertyFieldsProps) {
  const { values, onChange, folders, types, assistantFieldNames, disabled } = props
  const field = bindFields(values, onChange)
  // Combines the binding of a field with the name that the assistant uses for it. The type
  // parameter keeps the exact key, so that `folder_id` is typed as a number or null and the other
  // fields as text. At the call sites, `disabled` follows the spread and so takes precedence over
  // a `disabled` in it.
  const getFieldProps = <Name extends keyof PlanProperties>(name: Name) => ({
    ...field(name),
    assistantFieldName: assistantFieldNames[name],
  })
  return (
    <>
      <SelectField
        label="Type"
        {...getFieldProps('plan_type')}
        disabled={disabled}
        options={types}
      />
      <SelectField
        label="Folder"
        {...getFieldProps('folder_id')}
        disabled={disabled}
        options={[
          { value: null, label: 'None' },
          ...folders.map(({ id, folder_name: label }) => ({ value: id, label })),
        ]}
      />
      <TextField
        label="Start Date"
        type="date"
        {...getFieldProps('start_date')}
        disabled={disabled}
      />
      <TextField label="End Date" type="date" {...getFieldProps('end_date')} disabled={disabled} />
      <TextField
        className="qv-field-wide"
        label="Tags"
        placeholder="comma, separated"
        {...getFieldProps('tags')}
        disabled={disabled}
      />
    </>
  )
}
