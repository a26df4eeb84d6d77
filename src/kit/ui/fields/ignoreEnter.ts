import type { KeyboardEvent } from 'react'

/**
 * For a form that mails or orders something as soon as its first field is filled: `<form onKeyDownCapture={ignoreEnter}>`.
 * Whoever ends a field by Enter goes on with the next one, and only the button sends.
 */
export function ignoreEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault()
}
