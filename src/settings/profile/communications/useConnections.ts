import { useEffect, useEffectEvent, useState } from 'react'
import { useAction, useLoad, useProviderSignIn } from '../../../kit/data/index.ts'
import type { StatusNotice } from '../../../kit/panels/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import { announce } from '../../../lib/events.ts'
import {
  disconnectProfileConnection,
  disconnectQuestion,
  disconnectSharedProvider,
  isOwn,
  loadConnectionCalendars,
  loadProviderConnections,
  saveAutomationInboxes,
  saveConnectionPreference,
  type AutomationInboxPreferences,
  type ConnectionCalendar,
  type ConnectionChange,
  type ProviderConnection,
} from './connections.ts'

export type Connections = ReturnType<typeof useConnections>

interface ConnectionsOptions {
  /** Result of signing in to a provider. */
  status: StatusNotice | null
  onDefaultEmail: (connection: ProviderConnection) => void
  /** Called after a shared provider was disconnected, because that affects more than email. */
  onSharedGone: () => Promise<unknown>
}

const AUTOMATION = 'email-automation'

/** The connected accounts and the actions for them. */
export function useConnections(options: ConnectionsOptions) {
  const { status, onDefaultEmail, onSharedGone } = options
  const list = useLoad(['provider connections'], (signal) => loadProviderConnections(signal))
  const action = useAction()
  const toast = useToast()
  const tellStatus = useEffectEvent(() => {
    // Keep an error visible, because the user may need it when trying again.
    if (status)
      toast(status.text, status.kind, status.kind === 'error' ? 'until-dismissed' : Infinity)
  })
  useEffect(() => tellStatus(), [status])
  const [calendars, setCalendars] = useState<Record<string, readonly ConnectionCalendar[]>>({})
  /** Call this after an account was connected or reconnected. */
  const reload = async () => {
    await list.reload()
    announce('quorvin:email-preferences-updated')
  }
  const signIn = useProviderSignIn(reload)

  /**
   * Reload even if the change has failed, so that the next one is based on the service's current
   * data.
   */
  async function change(save: () => Promise<string>) {
    try {
      toast(await save())
    } finally {
      await list.reload()
    }
  }
  const save = ({ uuid, label }: ProviderConnection, work: () => Promise<string>) =>
    action.run(uuid, label, () => change(work))

  return {
    list,
    reload,
    toast,
    error: action.error,
    clearError: action.clearError,
    isBusy: action.busy,
    isBusyWith: ({ uuid }: ProviderConnection) => action.isBusy(uuid),
    calendarsOf: ({ uuid }: ProviderConnection) => calendars[uuid],

    signIn: (address: string) => void action.run('sign in', () => signIn(address)),

    /** The field for the name shows the error. */
    rename: (connection: ProviderConnection, label: string) =>
      change(() => saveConnectionPreference(connection, { label })),

    chooseCalendar(connection: ProviderConnection, { id, name }: ConnectionCalendar) {
      const chosen: ConnectionChange = {
        calendar_id: id,
        calendar_name: name,
        make_default_calendar: false,
      }
      void save(connection, () => saveConnectionPreference(connection, chosen))
    },

    async makeDefaultEmail(connection: ProviderConnection) {
      const isSaved = await save(connection, async () => {
        const said = await saveConnectionPreference(connection, { make_default_email: true })
        onDefaultEmail(connection)
        return said
      })
      if (isSaved) announce('quorvin:email-preferences-updated')
    },

    chooseInboxes(chosen: Partial<AutomationInboxPreferences>) {
      const known = list.data?.automation_preferences
      if (known)
        void action.run(AUTOMATION, 'Automation inboxes', () =>
          change(() => saveAutomationInboxes(known, chosen)),
        )
    },

    loadCalendars(connection: ProviderConnection) {
      const work = async () => {
        const found = await loadConnectionCalendars(connection)
        setCalendars((known) => ({ ...known, [connection.uuid]: found }))
      }
      // No name is passed: the error message contains the account, and doesn't matter once the user
      // has left.
      void action.run(connection.uuid, work)
    },

    async disconnect(connection: ProviderConnection) {
      if (!confirmAction(disconnectQuestion(connection))) return
      const isGone = await save(connection, async () => {
        if (isOwn(connection)) return disconnectProfileConnection(connection)
        const said = await disconnectSharedProvider(connection)
        await onSharedGone()
        return said
      })
      if (isGone) announce('quorvin:email-preferences-updated')
    },
  }
}
