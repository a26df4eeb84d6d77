/*
 * Renders the inputs for a plan's type, folder, dates and tags without holding any state. Each
 * value comes from `values`, and each edit goes to `onChange` as an object with just the edited
 * key, for example `{ tags: 'a, b' }`. The parent has to merge that part into its own values and
 * pass them back, otherwise the edit doesn't show.
 */
import { SelectField, TextField, type SelectOption } from '../../../kit/ui/index.ts'
import type { PlanFolder } from '../plans.ts'

interface Facts {
  plan_type: string
  start_date: string
  end_date: string
  /**
   * Null stands for a plan without a folder and matches the "None" option, which is put in front
   * of the given folders.
   */
  folder_id: number | null
  tags: string
}

interface PlanFactsProps {
  values: Facts
  onChange: (part: Partial<Facts>) => void
  folders: readonly PlanFolder[]
  types: readonly SelectOption[]
  /** The names under which the assistant reads them. */
  names: Record<keyof Facts, string>
  /**
   * Applies to all the fields together.
   */
  disabled?: boolean
}

/** What kind of plan it is, when it takes place and where it belongs. */
export function PlanFacts(props: PlanFactsProps) {
  const { values, onChange, folders, types, names, disabled } = props
  return (
    <>
      <SelectField
        label="Type"
        field={names.plan_type}
        disabled={disabled}
        options={types}
        value={values.plan_type}
        onChange={(plan_type) => onChange({ plan_type })}
      />
      <SelectField
        label="Folder"
        field={names.folder_id}
        disabled={disabled}
        options={[
          { value: null, label: 'None' },
          ...folders.map(({ id, folder_name: label }) => ({ value: id, label })),
        ]}
        value={values.folder_id}
        onChange={(folder_id) => onChange({ folder_id })}
      />
      <TextField
        label="Start Date"
        type="date"
        field={names.start_date}
        disabled={disabled}
        value={values.start_date}
        onChange={(start_date) => onChange({ start_date })}
      />
      <TextField
        label="End Date"
        type="date"
        field={names.end_date}
        disabled={disabled}
        value={values.end_date}
        onChange={(end_date) => onChange({ end_date })}
      />
      <TextField
        className="qv-field-wide"
        label="Tags"
        placeholder="comma, separated"
        field={names.tags}
        disabled={disabled}
        value={values.tags}
        onChange={(tags) => onChange({ tags })}
      />
    </>
  )
}
