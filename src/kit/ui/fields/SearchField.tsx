import { useEffect, useEffectEvent, useState, type ComponentProps, type KeyboardEvent } from 'react'
import { UiIcon } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { useAfterPress } from '../useAfterPress.ts'
import './search-field.css'

type OwnProps = 'type' | 'value' | 'onChange' | 'onBlur' | 'onKeyDown'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, OwnProps> {
  /** "Search contacts": its name, and what stands in it while it is empty. */
  label: string
  value: string
  onChange: (value: string) => void
  /** How long the typing rests before `onChange` hears of it; 0 for few entries that are all here. */
  restMs?: number
  /** The name under which the assistant reads the value. */
  field?: string
}

/**
 * Filters a list: `useLoad(['contacts', search], …)` with `search` as its value. It keeps what is
 * being typed to itself, so that no single key loads the list or draws it again.
 */
export function SearchField(props: SearchFieldProps) {
  const { label, value, onChange, restMs = 300, field = 'search', className, ...rest } = props
  const typing = useTyping(value, onChange, restMs)
  return (
    <span className={classes('qv-search-field', className)}>
      <UiIcon name="search" />
      <input
        aria-label={label}
        placeholder={`${label}…`}
        autoComplete="off"
        {...rest}
        {...typing}
        type="search"
        data-panel-field={field}
      />
    </span>
  )
}

function useTyping(value: string, onChange: (value: string) => void, restMs: number) {
  const [typed, setTyped] = useState({ text: value, isTold: true })
  const { text, isTold } = typed
  const tell = (next: string) => {
    setTyped({ text: next, isTold: true })
    if (next !== value) onChange(next)
  }
  const tellNow = () => {
    if (!isTold) tell(text)
  }
  const rested = useEffectEvent(tellNow)
  // Whoever presses a row right after typing would see it go before the press has reached it.
  const afterPress = useAfterPress()
  useEffect(() => {
    const timer = setTimeout(() => afterPress(() => rested()), restMs)
    return () => clearTimeout(timer)
  }, [text, restMs, afterPress])

  return {
    // Whoever keeps it trimmed still lets the next word be typed.
    value: isTold && text.trim() !== value.trim() ? value : text,
    onChange({ target }: { target: HTMLInputElement }) {
      if (restMs === 0 || target.value === '') tell(target.value)
      else setTyped({ text: target.value, isTold: false })
    },
    onBlur: () => afterPress(tellNow),
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter') return
      // It would send the form that it may stand in.
      event.preventDefault()
      tellNow()
    },
  }
}
