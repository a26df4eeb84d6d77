import { useMemo, useState } from 'react'
import { useFlashMessage, useForm, useLoad } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { flag } from '../../lib/read.ts'
import {
  getProfileAfterSave,
  getProfileFields,
  getProfileRequestBody,
  type Passwords,
  type ProfileFields,
  type ProfileRecord,
} from './profile.ts'
import { loadProfile, saveProfile, type SaveResponse } from './profileRequests.ts'

export type Profile = ReturnType<typeof useUserProfileForm>

interface ProfileOptions {
  onSaved: (record: ProfileRecord, response: SaveResponse) => Promise<unknown>
}

const NO_PASSWORDS: Passwords = { current: '', next: '' }

const EMPTY_RECORD: ProfileRecord = {}

const LOAD_FAILED = {
  fallback: 'Your profile could not be loaded, so your changes weren’t saved. Please try again.',
}

/**
 * Loads the user's profile. Several tabs of the panel share one form, including its unsaved
 * changes.
 */
export function useUserProfileForm({ onSaved }: ProfileOptions) {
  const record = useLoad(['profile'], (signal) => loadProfile(signal))
  const passwordInput = usePasswordInput()
  const { passwords, setPasswords } = passwordInput
  const [successMessage, showSuccess] = useFlashMessage(3000)
  const savedFields = useMemo(() => getProfileFields(record.data ?? EMPTY_RECORD), [record.data])

  async function showSavedProfile(savedProfile: ProfileRecord, response: SaveResponse) {
    // Update the record now. Otherwise the old values would reappear if reloading fails.
    record.change(() => savedProfile)
    passwordInput.clearIfUnchanged()
    emitAppEvent('quorvin:location-services-changed', {
      enabled: flag(savedProfile['location_services_enabled']),
    })
    await Promise.all([record.reload(), onSaved(savedProfile, response)])
    showSuccess('✓ Settings saved')
  }

  const form = useForm<ProfileFields>(savedFields, async (values, changed) => {
    // Load the profile again, because the assistant or another browser may have changed it.
    const latest = await loadProfile(undefined, LOAD_FAILED)
    const edits = { ...changed, ...getEditsToKeepEmailAssistantOn(values, changed, latest) }
    passwordInput.markSent()
    const response = await saveProfile(getProfileRequestBody(latest, edits, passwords))
    const savedProfile = getProfileAfterSave(latest, edits)
    await showSavedProfile(savedProfile, response)
    return getProfileFields(savedProfile)
  })
  /** Errors of the password fields. They are hidden as soon as the user changes a password. */
  const passwordErrors: Readonly<Record<string, string | undefined>> =
    passwordInput.hasChangedSinceSent ? {} : form.errors
  return { record, savedFields, form, passwords, setPasswords, passwordErrors, successMessage }
}

/**
 * The input of the password fields. It isn't part of the form's values, because browsers fill in
 * passwords automatically, which must not count as an unsaved change.
 */
function usePasswordInput() {
  // Each change creates a new object, so a different object means that the user has typed.
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [sentPasswords, setSentPasswords] = useState(NO_PASSWORDS)
  return {
    passwords,
    setPasswords,
    markSent: () => setSentPasswords(passwords),
    hasChangedSinceSent: passwords !== sentPasswords,
    /** Clears the fields after a save, unless the user has changed them in the meantime. */
    clearIfUnchanged: () =>
      setPasswords((current) => (current === passwords ? NO_PASSWORDS : current)),
  }
}

/**
 * The Email Assistant's time can run out while the user is selecting a longer duration. Returns the
 * changes that keep it on in this case, because it is still displayed as on.
 */
function getEditsToKeepEmailAssistantOn(
  values: ProfileFields,
  changed: Partial<ProfileFields>,
  latest: ProfileRecord,
): Partial<ProfileFields> {
  const hasNewDuration = 'email_assistant_duration' in changed
  const hasRunOut = !flag(latest['email_assistant_active'])
  if (!values.email_assistant_active || !hasNewDuration || !hasRunOut) return {}
  return {
    email_assistant_active: true,
    email_assistant_reason: values.email_assistant_reason,
    email_assistant_custom_reason: values.email_assistant_custom_reason,
  }
}
