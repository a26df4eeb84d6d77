import type { ComponentProps } from 'react'
import { UiIcon } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import './search-field.css'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange'> {
  /** "Search contacts": its name, and what stands in it while it is empty. */
  label: string
  value: string
  onChange: (value: string) => void
  /** The name under which the assistant reads the value. */
  field?: string
}

/** Filters a list: load by `useSettled(search)`, so that not each key asks the service. */
export function SearchField({
  label,
  onChange,
  field = 'search',
  className,
  ...rest
}: SearchFieldProps) {
  return (
    <span className={classes('qv-search-field', className)}>
      <UiIcon name="search" />
      <input
        aria-label={label}
        placeholder={`${label}…`}
        autoComplete="off"
        {...rest}
        type="search"
        data-panel-field={field}
        onChange={(event) => onChange(event.target.value)}
      />
    </span>
  )
}
