import { useMemo, useState } from 'react'
import { useFlash, useForm, useLoad } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { flag } from '../../lib/read.ts'
import {
  getProfileFields,
  loadProfile,
  getSaveBody,
  getSavedRecord,
  saveProfile,
  type Passwords,
  type ProfileFields,
  type ProfileRecord,
  type SaveResponse,
} from './profile.ts'

export type Profile = ReturnType<typeof useProfile>

interface ProfileOptions {
  onSaved: (record: ProfileRecord, answer: SaveResponse) => Promise<unknown>
}

const NO_PASSWORDS: Passwords = { current: '', next: '' }

const EMPTY_RECORD: ProfileRecord = {}

const LOAD_FAILED = {
  fallback: 'Your latest profile could not be loaded, so nothing was saved. Please try again.',
}

/** The user's record and their unsaved changes, shared by all tabs. */
export function useProfile({ onSaved }: ProfileOptions) {
  const record = useLoad(['profile'], (signal) => loadProfile(signal))
  // Browsers fill in passwords automatically, so these don't count as unsaved changes.
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [sentPasswords, setSentPasswords] = useState(NO_PASSWORDS)
  const [successMessage, showSuccess] = useFlash(3000)
  const savedFields = useMemo(() => getProfileFields(record.data ?? EMPTY_RECORD), [record.data])

  const form = useForm<ProfileFields>(savedFields, async (typed, changed) => {
    // The assistant or another browser may have changed the record since it was loaded.
    const latest = await loadProfile(undefined, LOAD_FAILED)
    // The Email Assistant's time may run out while the user is choosing a longer one. It then stays
    // on, as displayed.
    const staysActive =
      typed.email_assistant_active &&
      'email_assistant_duration' in changed &&
      !flag(latest['email_assistant_active'])
    const edits = staysActive
      ? {
          ...changed,
          email_assistant_active: true,
          email_assistant_reason: typed.email_assistant_reason,
          email_assistant_custom_reason: typed.email_assistant_custom_reason,
        }
      : changed
    setSentPasswords(passwords)
    const response = await saveProfile(getSaveBody(latest, edits, passwords))
    const newRecord = getSavedRecord(latest, edits)
    // Otherwise the old values would reappear if reloading fails.
    record.change(() => newRecord)
    setPasswords((typed) => (typed === passwords ? NO_PASSWORDS : typed))
    emitAppEvent('quorvin:location-services-changed', {
      enabled: flag(newRecord['location_services_enabled']),
    })
    await Promise.all([record.reload(), onSaved(newRecord, response)])
    showSuccess('✓ Settings saved')
    return getProfileFields(newRecord)
  })
  /** Errors about the passwords, until the user changes one of them. */
  const passwordErrors: Readonly<Record<string, string | undefined>> =
    passwords === sentPasswords ? form.errors : {}
  return { record, savedFields, form, passwords, setPasswords, passwordErrors, successMessage }
}
