import type { ReactNode } from 'react'
import { SelectField, TextField } from '../../../../kit/ui/index.ts'
import { useRoutineFieldError, useRoutineFormFields } from '../routineStoreHooks.ts'
import type { SharedEditorProps } from '../EditorSection.tsx'
import { getSettingRequestField, type DestinationKey } from './destinations.ts'

interface SettingProps extends Pick<SharedEditorProps, 'routineStore'> {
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

/** Text field for one setting of a destination, such as the email address. */
export function SettingField({
  routineStore,
  destination,
  name,
  ...fieldProps
}: SettingFieldProps) {
  const setting = useOutputDestinationSetting({ routineStore, destination, name })
  return <TextField assistantFieldName="value" {...fieldProps} {...setting} />
}

interface SettingSelectProps extends SettingProps {
  /**
   * Agreed with the service. Text fields are all called "value", but each select field has its own
   * name.
   */
  assistantFieldName: string
  options: readonly { value: string; label: string }[]
}

/** Select field for one setting of a destination, such as the Slack channel. */
export function SettingSelect({
  routineStore,
  destination,
  name,
  ...fieldProps
}: SettingSelectProps) {
  const setting = useOutputDestinationSetting({ routineStore, destination, name })
  return <SelectField {...fieldProps} {...setting} />
}

/**
 * Returns the value of one setting of a destination, such as the email address, with its error and
 * a function to change it.
 */
function useOutputDestinationSetting({
  routineStore,
  destination,
  name,
}: Pick<SettingProps, 'routineStore' | 'destination' | 'name'>) {
  const { output } = useRoutineFormFields(routineStore, 'output')
  return {
    value: output[destination].settings[name] ?? '',
    error: useRoutineFieldError(routineStore, getSettingRequestField(destination, name)),
    onChange: (value: string) =>
      routineStore.changeForm((form) => {
        const oldOutput = form.output[destination]
        const newOutput = { ...oldOutput, settings: { ...oldOutput.settings, [name]: value } }
        return { output: { ...form.output, [destination]: newOutput } }
      }),
  }
}
