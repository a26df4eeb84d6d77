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

/**
 * Replaces each run of spaces, tabs and non-breaking spaces with a single space, because names
 * copied from tables and web pages contain them. Narrow spaces stay, because file names of
 * screenshots contain one before "PM".
 */
const normalizeSpaces = (text: string) => text.replaceAll(/[ \t\u00A0]+/g, ' ')

function useDebouncedSearchInput(
  value: string,
  onChange: (value: string) => void,
  debounceMs: number,
  submitsForm: boolean,
) {
  const [input, setInput] = useState({ text: value, reportedText: value })
  /**
   * Whether the typed text still belongs to `value`. If not, `value` was changed elsewhere, for
   * example with "Clear", and is displayed instead of the typed text.
   */
  const isCurrent = normalizeSpaces(input.reportedText).trim() === normalizeSpaces(value).trim()
  const reportSearchText = (text: string) => {
    const next = normalizeSpaces(text)
    setInput({ text, reportedText: text })
    if (next !== value) onChange(next)
  }
  // Call the latest `onChange`: if the user is clicking something, the search text is only reported
  // after the click, which may have changed other filters.
  // If `value` was changed elsewhere, it replaces text that hasn't been reported yet.
  const reportNow = useStableCallback(() => {
    if (input.text !== input.reportedText) reportSearchText(isCurrent ? input.text : value)
  })
  // Wait until a click is complete. Otherwise, a row that the user clicks right after typing could
  // disappear before the click.
  const afterClick = useRunAfterClick()
  useEffect(() => {
    const timer = setTimeout(() => afterClick(reportNow), debounceMs)
    return () => clearTimeout(timer)
  }, [input.text, debounceMs, afterClick, reportNow])

  return {
    // Show the typed text instead of the value, so that the user can type a space and the next
    // word, even if the caller trims the value.
    value: isCurrent ? input.text : value,
    onChange({ target }: { target: HTMLInputElement }) {
      const text = target.value
      if (debounceMs === 0 || text === '') reportSearchText(text)
      // If `value` was changed elsewhere, the user has now edited it. Remember it as reported, so
      // that the new text is displayed instead of it.
      else
        setInput(({ reportedText }) => ({ text, reportedText: isCurrent ? reportedText : value }))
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
