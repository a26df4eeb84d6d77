import { useEffect, useState, type ComponentProps, type KeyboardEvent } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import { UiIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useRunAfterClick } from '../../page/clickTiming.ts'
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
  const inputProps = useDebouncedSearchInput({ value, onChange, debounceMs, submitsForm })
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

/**
 * Returns the props for the `<input>`. What the user types takes three steps:
 *
 * 1. `typedText` is displayed immediately.
 * 2. After a pause, it's reported with `onChange`. `reportedText` remembers this.
 * 3. The caller passes it back as `value`. If `value` is a different text, it was changed elsewhere,
 *    for example by a "Clear" button, and replaces the typed text.
 */
function useDebouncedSearchInput({
  value,
  onChange,
  debounceMs,
  submitsForm,
}: Required<Pick<SearchFieldProps, 'value' | 'onChange' | 'debounceMs' | 'submitsForm'>>) {
  const [typedText, setTypedText] = useState(value)
  const [reportedText, setReportedText] = useState(value)
  // Ignore a space at the end. The caller may trim the value, but the user can still type the next
  // word.
  const wasValueChangedElsewhere =
    normalizeSpaces(value).trim() !== normalizeSpaces(reportedText).trim()
  if (wasValueChangedElsewhere) {
    setTypedText(value)
    setReportedText(value)
  }

  const report = (text: string) => {
    setReportedText(text)
    const newValue = normalizeSpaces(text)
    if (newValue !== value) onChange(newValue)
  }
  // Call the latest `onChange`: if the user is clicking something, the search text is only reported
  // after the click, which may have changed other filters.
  const reportPendingText = useStableCallback(() => {
    if (typedText !== reportedText) report(typedText)
  })
  // Wait until a click is complete. Otherwise, a row that the user clicks right after typing could
  // disappear before the click.
  const afterClick = useRunAfterClick()
  useEffect(() => {
    const timer = setTimeout(() => afterClick(reportPendingText), debounceMs)
    return () => clearTimeout(timer)
  }, [typedText, debounceMs, afterClick, reportPendingText])

  return {
    value: typedText,
    onChange({ target }: { target: HTMLInputElement }) {
      setTypedText(target.value)
      if (debounceMs === 0 || target.value === '') report(target.value)
    },
    onBlur: () => afterClick(reportPendingText),
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter') return
      // Unless `submitsForm` is set, Enter only starts the search and doesn't submit the form
      // around the field.
      if (!submitsForm) event.preventDefault()
      reportPendingText()
    },
  }
}

/**
 * Replaces each run of spaces, tabs and non-breaking spaces with a single space, because names
 * copied from tables and web pages contain them. Narrow spaces stay, because file names of
 * screenshots contain one before "PM".
 */
const normalizeSpaces = (text: string) => text.replaceAll(/[ \t\u00A0]+/g, ' ')
