import type { ReactNode } from 'react'
import { SelectField, TextField } from '../../../../kit/ui/index.ts'
import { useRoutineFieldError, useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'
import { getSettingRequestField, type DestinationKey } from './destinations.ts'

interface SettingProps extends Pick<EditorPartProps, 'edited'> {
  destination: DestinationKey
  /** Name of the setting in `destinations.ts`. */
  name: string
  label: string
  help?: ReactNode
}

interface SettingFieldProps extends SettingProps {
  placeholder?: string
  inputMode?: 'email'
  required?: boolean
}

/*
 * `field` is the name by which the assistant identifies a field. These names are agreed with the
 * service: all text fields are called "value", and each select field has its own name.
 */

/** Text field for one setting of a destination, such as the email address. */
export const SettingField = ({ edited, destination, name, ...fieldProps }: SettingFieldProps) => (
  <TextField
    assistantFieldName="value"
    {...fieldProps}
    {...useOutputDestinationSetting({ edited, destination, name })}
  />
)

interface SettingSelectProps extends SettingProps {
  assistantFieldName: string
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
  return {
    value: output[destination].settings[name] ?? '',
    error: useRoutineFieldError(edited, getSettingRequestField(destination, name)),
    onChange: (value: string) =>
      edited.update((form) => {
        const oldOutput = form.output[destination]
        const newOutput = { ...oldOutput, settings: { ...oldOutput.settings, [name]: value } }
        return { output: { ...form.output, [destination]: newOutput } }
      }),
  }
}
