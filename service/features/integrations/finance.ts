/*
 * Saves settings for financial services in the same stored record that holds their connection
 * status. Each endpoint first makes sure that the service is connected, and throws 409 otherwise.
 */
import { refuse, type World } from '../../world/world.ts'
import integrations from './integrations.ts'

/** Endpoints for the settings of connected financial services. */
export default function integrationsFinance(world: World) {
  const { getService, isConnected, changeService } = world.use(integrations)

  const getConnectedServiceOrThrow = (key: string) => {
    if (!isConnected(key)) throw refuse(409, `${getService(key).name} is not connected.`)
    return getService(key)
  }

  world.on('POST /integrations/square/location', ({ json }) => {
    // The list may be missing even when Square is connected; then no ID is accepted and the
    // request gets 422.
    const { locations } = getConnectedServiceOrThrow('square') as { locations?: { id: string }[] }
    const { location_id: id } = json<{ location_id: string }>()
    if (!locations?.some((it) => it.id === id))
      throw refuse(422, 'Square doesn’t have this location.')
    changeService('square', { selected_location_id: id, location_selection_required: false })
  })

  world.on('POST /integrations/finance/:key/write-settings', ({ params, json }) => {
    getConnectedServiceOrThrow(params.key)
    // Picks out just these two switches, so other fields in the request can't change the service.
    const { draft_creation_enabled, send_actions_enabled } = json()
    changeService(params.key, { draft_creation_enabled, send_actions_enabled })
  })

  world.on('POST /integrations/finance/:key/expense-settings', ({ params, json }) => {
    getConnectedServiceOrThrow(params.key)
    // The prefix keeps these settings apart from the service's other fields: "currency" is stored
    // as "expense_tracker_currency".
    const settings = Object.entries(json()).map(([name, value]) => [
      `expense_tracker_${name}`,
      value,
    ])
    changeService(params.key, Object.fromEntries(settings) as Record<string, unknown>)
  })
}
