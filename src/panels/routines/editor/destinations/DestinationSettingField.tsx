/*
 * Connects a text or select field to one setting of an output destination in the edited routine.
 * Both components pass the destination and name to a shared hook, whose value, error and change
 * handler they spread onto the field.
 */
import type { ReactNode } from 'react'
import { SelectField, TextField } from '../../../../kit/ui/index.ts'
import { useRoutineFieldError, useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'
import { DESTINATIONS, type DestinationKey } from './destinations.ts'

interface SettingProps extends EditorPartProps {
  destination: DestinationKey
  name: string
  label: string
  placeholder?: string
  inputMode?: 'email'
  help?: ReactNode
  required?: boolean
}

export const SettingField = ({
  edited,
  personaName: _,
  destination,
  name,
  ...fieldProps
}: SettingProps) => (
  <TextField
    field="value"
    {...fieldProps}
    {...useOutputDestinationSetting({ edited, destination, name })}
  />
)

/**
 * A select field brings its own "field" name, while text fields use "value".
 */
interface ChoiceProps extends SettingProps {
  field: string
  options: readonly { value: string; label: string }[]
}

/**
 * The persona name and placeholder are taken out here so that the rest spread doesn't pass them to
 * the select field.
 */
export const SettingSelect = ({
  edited,
  personaName: _,
  destination,
  name,
  placeholder: __,
  ...fieldProps
}: ChoiceProps) => (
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
  return {
    value: output[destination].settings[name] ?? '',
    error: useRoutineFieldError(edited, settings[name]?.field ?? ''),
    onChange: (value: string) =>
      edited.update((form) => {
        // Starts from the form handed to the callback, not the rendered one. The copies keep the
        // other settings: changing "to" leaves "subject" and the enabled flag alone.
        const current = form.output[destination]
        const changed = { ...current, settings: { ...current.settings, [name]: value } }
        return { output: { ...form.output, [destination]: changed } }
      }),
  }
}
