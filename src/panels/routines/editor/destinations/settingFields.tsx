import type { ReactNode } from 'react'
import { SelectField, TextField } from '../../../../kit/ui/index.ts'
import { useRoutineFieldError, useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'
import { DESTINATIONS, type DestinationKey } from './destinations.ts'

interface SettingProps extends Pick<EditorPartProps, 'edited'> {
  destination: DestinationKey
  /** Name of the setting in `DESTINATIONS`. */
  name: string
  label: string
  help?: ReactNode
}

interface SettingFieldProps extends SettingProps {
  placeholder?: string
  inputMode?: 'email'
  required?: boolean
}

/** Text field for one setting of a destination, such as the email address. */
export const SettingField = ({ edited, destination, name, ...fieldProps }: SettingFieldProps) => (
  <TextField
    field="value"
    {...fieldProps}
    {...useOutputDestinationSetting({ edited, destination, name })}
  />
)

interface SettingSelectProps extends SettingProps {
  /**
   * Name by which the assistant identifies this field. Text fields don't need it, because the
   * assistant calls all of them "value".
   */
  field: string
  options: readonly { value: string; label: string }[]
}

/** Select field for one setting of a destination, such as the Slack channel. */
export const SettingSelect = ({ edited, destination, name, ...fieldProps }: SettingSelectProps) => (
  <SelectField {...fieldProps} {...useOutputDestinationSetting({ edited, destination, name })} />
)

/**
 * Returns the value of one setting of a destination, such as the email address, with its error and
 * a function to change it.
 */
function useOutputDestinationSetting({
  edited,
  destination,
  name,
}: Pick<SettingProps, 'edited' | 'destination' | 'name'>) {
  const { output } = useFields(edited, 'output')
  const settings: Record<string, { field: string }> = DESTINATIONS[destination].settings
  const errorKey = settings[name]?.field ?? ''
  return {
    value: output[destination].settings[name] ?? '',
    error: useRoutineFieldError(edited, errorKey),
    onChange: (value: string) =>
      edited.update((form) => {
        const current = form.output[destination]
        const changed = { ...current, settings: { ...current.settings, [name]: value } }
        return { output: { ...form.output, [destination]: changed } }
      }),
  }
}
