/*
 * Serves two endpoints that read and change whether someone's messages trigger a notification. The
 * person is the user, a lead or a contact, and the latter two are looked up in the tables of other
 * features. Watches are kept in a map that starts empty for each world, and both endpoints answer
 * with the state computed from it.
 */
import { refuse, type World } from '../../world/world.ts'
import leadTracker from '../lead-tracker/leads.ts'
import contacts from './contacts.ts'

interface Watch {
  version: number
  enabled: boolean
}

/** Endpoints for choosing people whose messages trigger an immediate notification. */
export default function personAlerts(world: World) {
  const contactTable = world.use(contacts)
  const { leads } = world.use(leadTracker)
  const watches = new Map<string, Watch>()
  const getContactDetails = ({ type, id }: { type: string; id: string }) => {
    // The placeholder only has to be non-empty, so that `has_address` is true for the user.
    if (type === 'user') return { email: 'user', phone: '' }
    return type === 'lead' ? leads.get(id) : contactTable.get(id)
  }
  const getContactAlertState = (params: { type: string; id: string }) => {
    const { email, phone } = getContactDetails(params)
    // The type is part of the key because a lead and a contact can have the same id.
    const watch = watches.get(`${params.type}:${params.id}`)
    return {
      enabled: watch?.enabled ?? false,
      has_address: Boolean(email || phone),
      global_enabled: true,
      watch: watch ? { version: watch.version } : null,
    }
  }

  world.on('GET /api/assistant-alerts/people/:type/:id', ({ params }) =>
    getContactAlertState(params),
  )
  world.on('PATCH /api/assistant-alerts/people/:type/:id', ({ params, json }) => {
    const { enabled, version } = json<Watch>()
    const state = getContactAlertState(params)
    // Someone without a watch has version 0, so the first change must send 0 and is stored as
    // version 1. Another client that still sends 0 after that is refused.
    const currentVersion = state.watch?.version ?? 0
    if (version !== currentVersion)
      throw refuse(409, 'This watch has changed since you opened it. Try again.')
    // Only switching on needs an address, so a watch can still be switched off after the address
    // has been removed.
    if (enabled && !state.has_address)
      throw refuse(422, 'Add an email address or phone number first.')
    watches.set(`${params.type}:${params.id}`, {
      version: currentVersion + 1,
      enabled: enabled === true,
    })
    return getContactAlertState(params)
  })
}
