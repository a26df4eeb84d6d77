import type { KeyboardEvent } from 'react'

/**
 * For a form that sends or orders something, and could be submitted with only its first field
 * filled in: `<form onKeyDownCapture={preventSubmitOnEnter}>`. Enter then doesn't submit the form,
 * only the button does.
 */
export function preventSubmitOnEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault()
}
