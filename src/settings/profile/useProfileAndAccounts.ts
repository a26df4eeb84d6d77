import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import type { OwnHost, StatusNotice } from '../../kit/panels/index.ts'
import { getSession } from '../../lib/session.ts'
import { useProviderConnections } from './communications/useProviderConnections.ts'
import type { ProfileRecord } from './profile.ts'
import { loadProfile, type SaveResponse } from './profileRequests.ts'
import { useUserProfileForm } from './useUserProfileForm.ts'

const SYNC_FAILED = 'Your Profile was saved, but the connected-account refresh was not verified.'

/**
 * Loads the user's profile and connected accounts. The service updates the accounts when the
 * profile is saved, and the profile when some of the accounts are changed.
 */
export function useProfileAndAccounts(
  host: OwnHost<'profile'>,
  initialStatus: StatusNotice | null,
) {
  /**
   * Error message if the profile was saved, but updating the connected accounts has failed. Shown
   * next to the success message.
   */
  const [syncError, setSyncError] = useState('')
  const load = useLoad(['profile'], (signal) => loadProfile(signal))
  const accounts = useProviderConnections({
    status: initialStatus,
    onDefaultEmail: ({ provider }) =>
      load.setData((record) => ({ ...record, email_provider: provider })),
    onSharedDisconnected: load.reload,
  })
  const profile = useUserProfileForm({ load, onSaved: updateUserAndAccounts })

  async function updateUserAndAccounts(
    { name, preferred_name }: ProfileRecord,
    { message, provider_sync: sync }: SaveResponse,
  ) {
    const { user } = getSession()
    if (user) host.changeSession({ user: { ...user, ...getValidNames({ name, preferred_name }) } })
    await accounts.list.reload()
    const failure = sync.status === 'failed' ? message || SYNC_FAILED : ''
    setSyncError(failure)
    if (failure) accounts.toast(failure, 'error')
    else accounts.toast(message)
  }
  return { profile, accounts, syncError }
}

const getValidNames = (names: Record<'name' | 'preferred_name', unknown>) =>
  Object.fromEntries(Object.entries(names).filter(([, name]) => typeof name === 'string'))
