import { useEffect, useState, type ComponentProps, type KeyboardEvent } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import { UiIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useRunAfterClick } from '../../page/useRunAfterClick.ts'
import './search-field.css'

type OwnProps = 'type' | 'value' | 'onChange' | 'onBlur' | 'onKeyDown'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, OwnProps> {
  /** The label and the placeholder, such as "Search contacts". */
  label: string
  value: string
  onChange: (value: string) => void
  /**
   * How long to wait after the last key before `onChange` is called. Use 0 for short lists that are
   * already loaded.
   */
  debounceMs?: number
  /**
   * Whether Enter submits the surrounding form. Use it for searches that only start when the form
   * is submitted.
   */
  submitsForm?: boolean
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
}

/**
 * Filters a list: `useLoad(['contacts', search], …)` with `search` as its value. `onChange` is only
 * called after a pause in typing, so that not every key loads or re-renders the list.
 */
export function SearchField(props: SearchFieldProps) {
  const {
    label,
    value,
    onChange,
    debounceMs = 300,
    submitsForm = false,
    assistantFieldName = 'search',
    className,
    ...rest
  } = props
  const inputProps = useDebouncedSearchInput(value, onChange, debounceMs, submitsForm)
  return (
    <span className={joinClassNames('qv-search-field', className)}>
      <UiIcon name="search" />
      <input
        aria-label={label}
        placeholder={`${label}…`}
        autoComplete="off"
        {...rest}
        {...inputProps}
        type="search"
        data-panel-field={assistantFieldName}
      />
    </span>
  )
}

function useDebouncedSearchInput(
  value: string,
  onChange: (value: string) => void,
  debounceMs: number,
  submitsForm: boolean,
) {
  // Show the typed text instead of `value`, so that the user can type a space and the next word, even
  // if the caller trims the value.
  const [text, setText] = useState(value)
  /** The text that was last passed to `onChange`. */
  const [reportedText, setReportedText] = useState(value)
  const wasValueChangedElsewhere =
    normalizeSpaces(value).trim() !== normalizeSpaces(reportedText).trim()
  if (wasValueChangedElsewhere) {
    // Replace the typed text, for example after a click on "Clear".
    setText(value)
    setReportedText(value)
  }

  const reportText = (typedText: string) => {
    setReportedText(typedText)
    const next = normalizeSpaces(typedText)
    if (next !== value) onChange(next)
  }
  // Call the latest `onChange`: if the user is clicking something, the search text is only reported
  // after the click, which may have changed other filters.
  const reportNow = useStableCallback(() => {
    if (text !== reportedText) reportText(text)
  })
  // Wait until a click is complete. Otherwise, a row that the user clicks right after typing could
  // disappear before the click.
  const afterClick = useRunAfterClick()
  useEffect(() => {
    const timer = setTimeout(() => afterClick(reportNow), debounceMs)
    return () => clearTimeout(timer)
  }, [text, debounceMs, afterClick, reportNow])

  return {
    value: text,
    onChange({ target }: { target: HTMLInputElement }) {
      setText(target.value)
      if (debounceMs === 0 || target.value === '') reportText(target.value)
    },
    onBlur: () => afterClick(reportNow),
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter') return
      // Unless `submitsForm` is set, Enter only starts the search and doesn't submit the form
      // around the field.
      if (!submitsForm) event.preventDefault()
      reportNow()
    },
  }
}

/**
 * Replaces each run of spaces, tabs and non-breaking spaces with a single space, because names
 * copied from tables and web pages contain them. Narrow spaces stay, because file names of
 * screenshots contain one before "PM".
 */
const normalizeSpaces = (text: string) => text.replaceAll(/[ \t\u00A0]+/g, ' ')
