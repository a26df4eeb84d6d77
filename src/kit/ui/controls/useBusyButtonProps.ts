import { useState, type ComponentProps } from 'react'

interface BusyButtonProps extends ComponentProps<'button'> {
  busy?: boolean | undefined
}

/**
 * Returns the props of a button that can be disabled. A disabled button would lose the focus, so
 * while it is focused or busy, it only looks and behaves as if it was disabled.
 */
export function useBusyButtonProps({ busy = false, disabled = false, ...button }: BusyButtonProps) {
  const [hasFocus, setFocus] = useState(false)
  const isDisabled = busy || disabled
  const props: ComponentProps<'button'> = {
    ...button,
    disabled: disabled && !hasFocus,
    'aria-disabled': isDisabled || button['aria-disabled'] || undefined,
    'aria-busy': busy || undefined,
    // A busy submit button still submits the form, because that also saves what was typed since the
    // pending save began.
    onClick:
      disabled || (busy && button.type !== 'submit')
        ? (event) => event.preventDefault()
        : button.onClick,
    onFocus(event) {
      setFocus(true)
      button.onFocus?.(event)
    },
    onBlur(event) {
      setFocus(false)
      button.onBlur?.(event)
    },
  }
  return props
}
