import { useMemo } from 'react'
import { useFlashMessage, useForm, type Loaded } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { flag } from '../../lib/read.ts'
import { getEditsToKeepAssistantOn } from './emailAssistant.ts'
import {
  getProfileAfterSave,
  getProfileFields,
  getProfileRequestBody,
  type ProfileFields,
  type ProfileRecord,
} from './profile.ts'
import { loadProfile, saveProfile, type SaveResponse } from './profileRequests.ts'
import { usePasswordInput } from './usePasswordInput.ts'

export type Profile = ReturnType<typeof useUserProfileForm>

interface ProfileOptions {
  load: Loaded<ProfileRecord>
  onSaved: (record: ProfileRecord, response: SaveResponse) => Promise<unknown>
}

const EMPTY_RECORD: ProfileRecord = {}

const LOAD_FAILED =
  'Your profile could not be loaded, so your changes weren’t saved. Please try again.'

/**
 * Form for the user's profile. Several tabs of the panel share it, including its unsaved changes. A
 * `ProfileRecord` is what the service stores, and `ProfileFields` are what the user can edit.
 */
export function useUserProfileForm({ load, onSaved }: ProfileOptions) {
  const savedFields = useMemo(() => getProfileFields(load.data ?? EMPTY_RECORD), [load.data])
  const passwordInput = usePasswordInput()
  const { passwords, setPasswords } = passwordInput
  const [successMessage, showSuccess] = useFlashMessage(3000)

  const form = useForm<ProfileFields>(savedFields, async (fields, changedFields) => {
    // Load the profile again, because the assistant or another browser may have changed it.
    const latestRecord = await loadProfile(undefined, LOAD_FAILED)
    const editsToSave = {
      ...changedFields,
      // The Email Assistant's time may have run out since the form was loaded.
      ...getEditsToKeepAssistantOn(fields, changedFields, latestRecord),
    }
    const clearSentPasswords = passwordInput.markAsSent()
    const response = await saveProfile(getProfileRequestBody(latestRecord, editsToSave, passwords))
    const savedRecord = getProfileAfterSave(latestRecord, editsToSave)
    clearSentPasswords()
    await applySavedProfile(savedRecord, response)
    return getProfileFields(savedRecord)
  })

  async function applySavedProfile(savedRecord: ProfileRecord, response: SaveResponse) {
    // Update the record now. Otherwise the old values would reappear if reloading fails.
    load.setData(() => savedRecord)
    emitAppEvent('quorvin:location-services-changed', {
      enabled: flag(savedRecord['location_services_enabled']),
    })
    await Promise.all([load.reload(), onSaved(savedRecord, response)])
    showSuccess('✓ Settings saved')
  }

  return {
    load,
    savedFields,
    form,
    passwords,
    setPasswords,
    passwordErrors: passwordInput.getCurrentErrors(form.errors),
    successMessage,
  }
}
