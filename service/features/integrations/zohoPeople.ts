/*
 * Keeps the state of one Zoho People connection for the whole world: the chosen options and a
 * revision number in local variables, and the connection status in the integrations feature.
 * Connecting stores the options and hands back the page on which to continue, while disconnecting
 * changes the status at once.
 */
import { refuse, type World } from '../../world/world.ts'
import connections from './connections.ts'
import integrations from './integrations.ts'

interface ConnectionOptions {
  region: string
  label: string
  attendance: boolean
}

/**
 * Endpoints for connecting a user's own Zoho People account. Its records are part of the
 * integration workspaces.
 */
export default function zohoPeople(world: World) {
  world.use(connections)
  const { getService, isConnected, changeService } = world.use(integrations)
  let options: ConnectionOptions = { region: 'us', label: 'Crew office', attendance: false }
  // Goes up by one on each accepted connect and each disconnect. Testing the connection leaves it
  // alone.
  let revision = 1

  world.on('GET /api/zoho-people/status', () => ({
    connected: isConnected('zoho_people'),
    status:
      getService('zoho_people').connection_status === 'error'
        ? 'needs_attention'
        : getService('zoho_people').connection_status,
    label: options.label,
    region: options.region,
    scopes: ['people', 'leave', ...(options.attendance ? ['attendance'] : [])],
    configured: true,
    attendance_available: true,
    connection_revision: revision,
  }))

  world.on('POST /api/zoho-people/connect', ({ json, request }) => {
    const { region = 'us', label = '', attendance = false } = json<ConnectionOptions>()
    // Only the check trims the label. The label is stored as it was typed.
    if (!label.trim()) throw refuse(422, 'Give the account a name.')
    options = { region, label, attendance }
    revision += 1
    // The leading slash replaces the path of the request, so the link keeps the same origin.
    return { url: new URL('/integrations/zoho_people/connect', request.url).href }
  })
  world.on('POST /api/zoho-people/test', () => {
    const works = isConnected('zoho_people')
    return { message: works ? 'Zoho People is responding.' : 'You need to reconnect Zoho People.' }
  })
  world.on('POST /api/zoho-people/disconnect', () => {
    // The options stay, so the status endpoint still reports the last label and region.
    changeService('zoho_people', { connection_status: 'disconnected' })
    revision += 1
  })
}
