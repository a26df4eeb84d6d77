import { useState } from 'react'
import type { Passwords } from './profile.ts'

const NO_PASSWORDS: Passwords = { current: '', next: '' }

type FieldErrors = Readonly<Record<string, string | undefined>>

/**
 * The input of the password fields. It isn't part of the form's values, because browsers fill in
 * passwords automatically, which must not count as an unsaved change.
 */
export function usePasswordInput() {
  // Each change creates a new object, so a different object means that the user has typed.
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [sentPasswords, setSentPasswords] = useState(NO_PASSWORDS)
  return {
    passwords,
    setPasswords,
    /**
     * Call this before sending the passwords. Returns a function that clears the fields, unless the
     * user has changed them since.
     */
    markAsSent() {
      setSentPasswords(passwords)
      return () => setPasswords((current) => (current === passwords ? NO_PASSWORDS : current))
    },
    /** Returns the errors of the last save, until the user changes a password. */
    getCurrentErrors: (errors: FieldErrors): FieldErrors =>
      passwords === sentPasswords ? errors : {},
  }
}
