import { useEffect, useEffectEvent } from 'react'
import { useActionRunner, useLoad, useProviderSignIn } from '../../../kit/data/index.ts'
import type { StatusNotice } from '../../../kit/panels/index.ts'
import { confirmAction, useToast, type ShowToast } from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import {
  isUserAddedConnection,
  loadProviderConnections,
  saveAutomationInboxes,
  saveConnectionPreference,
  type AutomationInboxPreferences,
  type ConnectionCalendar,
  type ConnectionChange,
  type ProviderConnection,
} from './connections.ts'
import {
  disconnectSharedProvider,
  disconnectProfileConnection,
  getDisconnectConfirmationText,
} from './disconnect.ts'
import { useConnectionCalendars } from './useConnectionCalendars.ts'

export type ConnectedAccounts = ReturnType<typeof useProviderConnections>

interface ConnectionsOptions {
  /** Result of connecting an account on the provider's sign-in page. */
  status: StatusNotice | null
  onDefaultEmail: (connection: ProviderConnection) => void
  /**
   * Called after a shared account was disconnected, because this can also affect other parts of the
   * profile.
   */
  onSharedDisconnected: () => Promise<unknown>
}

const AUTOMATION = 'email-automation'
/** Duration of messages that don't disappear on their own. Any click dismisses them. */
const UNTIL_NEXT_CLICK = Infinity

/** Loads the connected accounts. Also returns the actions for changing them. */
export function useProviderConnections(options: ConnectionsOptions) {
  const { status, onDefaultEmail, onSharedDisconnected } = options
  const list = useLoad(['provider connections'], (signal) => loadProviderConnections(signal))
  const action = useActionRunner()
  const toast = useToast()
  useConnectionResultToast(status, toast)
  const { getCalendars, loadCalendars } = useConnectionCalendars(action)
  /** Reloads the accounts. Call this after an account was connected or reconnected. */
  const reloadAccountsAndEmitUpdate = async () => {
    await list.reload()
    emitAppEvent('quorvin:email-preferences-updated')
  }
  const signIn = useProviderSignIn(reloadAccountsAndEmitUpdate)

  /**
   * Saves a change and reloads the accounts, even if saving has failed. The next change is then
   * based on current data.
   */
  async function saveAndReloadAccounts(save: () => Promise<string>) {
    try {
      toast(await save())
    } finally {
      await list.reload()
    }
  }
  const saveAccountChange = ({ uuid, label }: ProviderConnection, save: () => Promise<string>) =>
    action.run(uuid, label, () => saveAndReloadAccounts(save))

  return {
    list,
    reload: reloadAccountsAndEmitUpdate,
    toast,
    error: action.error,
    clearError: action.clearError,
    isBusy: action.busy,
    isBusyWith: ({ uuid }: ProviderConnection) => action.isBusy(uuid),
    getCalendars,
    loadCalendars,

    signIn: (url: string) => void action.run('sign in', () => signIn(url)),

    /**
     * Renames an account. Rejects if that fails, so that the field for the name can show the error.
     */
    rename: (connection: ProviderConnection, label: string) =>
      saveAndReloadAccounts(() => saveConnectionPreference(connection, { label })),

    chooseCalendar(connection: ProviderConnection, { id, name }: ConnectionCalendar) {
      const calendarChange: ConnectionChange = {
        calendar_id: id,
        calendar_name: name,
        make_default_calendar: false,
      }
      void saveAccountChange(connection, () => saveConnectionPreference(connection, calendarChange))
    },

    async makeDefaultEmail(connection: ProviderConnection) {
      const isSaved = await saveAccountChange(connection, async () => {
        const message = await saveConnectionPreference(connection, { make_default_email: true })
        onDefaultEmail(connection)
        return message
      })
      if (isSaved) emitAppEvent('quorvin:email-preferences-updated')
    },

    chooseInboxes(changes: Partial<AutomationInboxPreferences>) {
      const preferences = list.data?.automation_preferences
      if (preferences)
        void action.run(AUTOMATION, 'Automation inboxes', () =>
          saveAndReloadAccounts(() => saveAutomationInboxes(preferences, changes)),
        )
    },

    async disconnect(connection: ProviderConnection) {
      if (!confirmAction(getDisconnectConfirmationText(connection))) return
      const isDisconnected = await saveAccountChange(connection, async () => {
        if (isUserAddedConnection(connection)) return disconnectProfileConnection(connection)
        const message = await disconnectSharedProvider(connection)
        await onSharedDisconnected()
        return message
      })
      if (isDisconnected) emitAppEvent('quorvin:email-preferences-updated')
    },
  }
}

/** Shows the result of connecting an account on the provider's sign-in page. */
function useConnectionResultToast(status: StatusNotice | null, toast: ShowToast) {
  const showStatus = useEffectEvent(() => {
    if (!status) return
    // Keep error messages visible during clicks, because the user may need them when trying again.
    const duration = status.kind === 'error' ? 'until-dismissed' : UNTIL_NEXT_CLICK
    toast(status.text, status.kind, duration)
  })
  useEffect(() => showStatus(), [status])
}
