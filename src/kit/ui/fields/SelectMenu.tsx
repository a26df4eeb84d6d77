import { ChevronDown } from 'lucide-react'
import { joinClassNames } from '../joinClassNames.ts'
import { Spinner } from '../controls/Spinner.tsx'
import { useBusyButtonProps } from '../controls/useBusyButtonProps.ts'
import { Menu, type MenuItem } from '../layers/Menu.tsx'
import { Field, type FieldLabelProps } from './Field.tsx'
import { groupOptions, type OptionOrGroup, type OptionValue, type SelectOption } from './options.ts'
import './choice-menu.css'

interface SelectMenuProps<Value extends OptionValue> extends Omit<
  FieldLabelProps,
  'required' | 'beside'
> {
  value: Value
  /** Called when another option is selected, but not if the current one is selected again. */
  onChange: (value: Value) => unknown
  /** Called if the current option is selected again, for example to ask for more details. */
  onReselect?: (value: Value) => unknown
  /** Options can be in groups. */
  options: readonly OptionOrGroup<Value>[]
  /** Whether the selected option is being saved. */
  busy?: boolean | undefined
  disabled?: boolean | undefined
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
}

/**
 * A menu whose selection is saved immediately: `<SelectMenu label="Priority" … onChange={save} />`.
 * In a form with a "Save" button, use a `SelectField` instead. A `SelectField` isn't suitable here,
 * because its arrow keys select every option on the way to the right one, and each of them would be
 * saved.
 */
export function SelectMenu<Value extends OptionValue>(props: SelectMenuProps<Value>) {
  const {
    value,
    onChange,
    onReselect,
    options,
    busy,
    disabled,
    assistantFieldName,
    hideLabel,
    className,
    ...labelProps
  } = props
  const groups = groupOptions(options)
  const selectedOption = groups
    .flatMap((group) => group.options)
    .find((option) => option.value === value)
  const selectedLabel = selectedOption?.label ?? String(value ?? '')
  const isDisabled = busy || disabled
  const busyButtonProps = useBusyButtonProps({ busy, disabled })

  const createMenuItem = (option: SelectOption<Value>): MenuItem | null => {
    const isPlaceholder = option.disabled && option.value === ''
    if (isPlaceholder) return null
    const isSelected = option.value === value
    return {
      id: `choice ${String(option.value)}`,
      label: option.label,
      disabled: option.disabled,
      checked: isSelected,
      onSelect: () => (isSelected ? onReselect?.(option.value) : onChange(option.value)),
    }
  }
  const renderMenu = (id?: string, describedBy?: string) => (
    <Menu
      label={labelProps.label}
      align="start"
      items={() =>
        groups.flatMap((group) => [
          group.heading !== null && { heading: group.heading },
          ...group.options.map(createMenuItem),
        ])
      }
      trigger={(trigger) => (
        <button
          {...busyButtonProps}
          {...trigger}
          // A disabled button may only look disabled, so that it keeps the focus.
          onClick={isDisabled ? undefined : trigger.onClick}
          onKeyDown={isDisabled ? undefined : trigger.onKeyDown}
          type="button"
          id={id}
          className={joinClassNames('qv-choice-menu', hideLabel && className)}
          aria-label={
            selectedLabel === labelProps.label
              ? selectedLabel
              : `${labelProps.label}: ${selectedLabel}`
          }
          aria-describedby={describedBy}
          title={hideLabel ? labelProps.label : undefined}
          value={String(value ?? '')}
          data-panel-field={assistantFieldName}
        >
          <span>{selectedLabel}</span>
          {busy ? <Spinner /> : <ChevronDown aria-hidden="true" />}
        </button>
      )}
    />
  )
  if (hideLabel) return renderMenu()
  return (
    <Field {...labelProps} className={className}>
      {(control) => renderMenu(control.id, control['aria-describedby'])}
    </Field>
  )
}
