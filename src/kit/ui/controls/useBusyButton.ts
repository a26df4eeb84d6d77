import { useState, type ComponentProps } from 'react'

interface BusyButtonProps extends ComponentProps<'button'> {
  busy?: boolean | undefined
}

/**
 * The props of a button that rests at times. Switched off by the browser it would lose the focus, so
 * while it has it, or is busy, it only looks and acts so.
 */
export function useBusyButton({ busy = false, disabled = false, ...button }: BusyButtonProps) {
  const [hasFocus, setFocus] = useState(false)
  const isDisabled = busy || disabled
  const props: ComponentProps<'button'> = {
    ...button,
    disabled: disabled && !hasFocus,
    'aria-disabled': isDisabled || button['aria-disabled'] || undefined,
    'aria-busy': busy || undefined,
    // A form that is being saved saves what was typed since behind that.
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
