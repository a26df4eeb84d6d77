import { useMemo, useState } from 'react'
import { useFlash, useForm, useLoad } from '../../kit/data/index.ts'
import { announce } from '../../lib/events.ts'
import { flag } from '../../lib/read.ts'
import {
  fieldsOf,
  loadProfile,
  saveBody,
  savedRecord,
  saveProfile,
  type Passwords,
  type ProfileFields,
  type ProfileRecord,
  type SaveAnswer,
} from './profile.ts'

export type Profile = ReturnType<typeof useProfile>

interface ProfileOptions {
  onSaved: (record: ProfileRecord, answer: SaveAnswer) => Promise<unknown>
}

const NO_PASSWORDS: Passwords = { current: '', next: '' }

const NOTHING: ProfileRecord = {}

const UNREAD = {
  fallback: 'Your latest profile could not be loaded, so nothing was saved. Please try again.',
}

/** The user's record and their unsaved changes, shared by all tabs. */
export function useProfile({ onSaved }: ProfileOptions) {
  const record = useLoad(['profile'], (signal) => loadProfile(signal))
  // Browsers fill in passwords automatically, so these don't count as unsaved changes.
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [sentPasswords, setSentPasswords] = useState(NO_PASSWORDS)
  const [thanks, thank] = useFlash(3000)
  const saved = useMemo(() => fieldsOf(record.data ?? NOTHING), [record.data])

  const form = useForm<ProfileFields>(saved, async (typed, changed) => {
    // The assistant or another browser may have changed the record since it was loaded.
    const latest = await loadProfile(undefined, UNREAD)
    // The Email Assistant's time may run out while the user is choosing a longer one. It then stays
    // on, as displayed.
    const goesOn =
      typed.email_assistant_active &&
      'email_assistant_duration' in changed &&
      !flag(latest['email_assistant_active'])
    const edits = goesOn
      ? {
          ...changed,
          email_assistant_active: true,
          email_assistant_reason: typed.email_assistant_reason,
          email_assistant_custom_reason: typed.email_assistant_custom_reason,
        }
      : changed
    setSentPasswords(passwords)
    const answer = await saveProfile(saveBody(latest, edits, passwords))
    const now = savedRecord(latest, edits)
    // Otherwise the old values would reappear if reloading fails.
    record.change(() => now)
    setPasswords((typed) => (typed === passwords ? NO_PASSWORDS : typed))
    announce('quorvin:location-services-changed', {
      enabled: flag(now['location_services_enabled']),
    })
    await Promise.all([record.reload(), onSaved(now, answer)])
    thank('✓ Settings saved')
    return fieldsOf(now)
  })
  /** Errors about the passwords, until the user changes one of them. */
  const passwordErrors: Readonly<Record<string, string | undefined>> =
    passwords === sentPasswords ? form.errors : {}
  return { record, saved, form, passwords, setPasswords, passwordErrors, thanks }
}
