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

/** The user's record and what is typed over it, on whichever tab. */
export function useProfile({ onSaved }: ProfileOptions) {
  const record = useLoad(['profile'], (signal) => loadProfile(signal))
  // Browsers fill them in unasked, so they count as no edit.
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [sentPasswords, setSentPasswords] = useState(NO_PASSWORDS)
  const [thanks, thank] = useFlash(3000)
  const saved = useMemo(() => fieldsOf(record.data ?? NOTHING), [record.data])

  const form = useForm<ProfileFields>(saved, async (typed, changed) => {
    // The assistant, or another browser, may have changed it since.
    const latest = await loadProfile(undefined, UNREAD)
    // Its time may run out while a longer one is chosen: then it goes on as it is shown.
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
    // Else a failed reload would bring the old values back.
    record.change(() => now)
    setPasswords((typed) => (typed === passwords ? NO_PASSWORDS : typed))
    announce('quorvin:location-services-changed', {
      enabled: flag(now['location_services_enabled']),
    })
    await Promise.all([record.reload(), onSaved(now, answer)])
    thank('✓ Settings saved')
    return fieldsOf(now)
  })
  /** What a refusal says about the passwords, until one of them is typed anew. */
  const passwordErrors: Readonly<Record<string, string | undefined>> =
    passwords === sentPasswords ? form.errors : {}
  return { record, saved, form, passwords, setPasswords, passwordErrors, thanks }
}
