import { useState } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import {
  loadConnectionCalendars,
  type ConnectionCalendar,
  type ProviderConnection,
} from './connections.ts'

/** Loads the calendars of a connected account when the user wants to choose one. */
export function useConnectionCalendars(action: Action) {
  /** The loaded calendars, by the account's `uuid`. */
  const [calendars, setCalendars] = useState<Record<string, readonly ConnectionCalendar[]>>({})

  return {
    getCalendars: ({ uuid }: ProviderConnection) => calendars[uuid],
    loadCalendars(connection: ProviderConnection) {
      const { uuid } = connection
      // Without the account's name as the second argument, there is no alert if this fails after
      // the user has left.
      void action.run(uuid, async () => {
        const loadedCalendars = await loadConnectionCalendars(connection)
        setCalendars((current) => ({ ...current, [uuid]: loadedCalendars }))
      })
    },
  }
}
