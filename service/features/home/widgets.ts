/*
 * Shows records from connected work tools and remembers, for each tool, the chosen source and the
 * time of the last sync. The GET endpoint reads both, the PUT endpoint changes the source, and
 * integration_widgets gives just names and states.
 */
import integrations from '../integrations/integrations.ts'
import { WIDGETS } from './sample.ts'
import { refuse, type World } from '../../world/world.ts'

const PROVIDERS = ['jira', 'jobnimbus', 'slack', 'github', 'mailchimp']

/** The latest records of connected work tools, one source of each at a time. */
export function dashboardWidgets(world: World) {
  const chosen = new Map<string, string>()
  const synced = new Map<string, string>()

  // Two connection states count as connected; any state other than these and 'error' reads as
  // disconnected.
  const statusOf = (provider: string) => {
    const { connection_status: status } = world.use(integrations).service(provider)
    if (status === 'connected' || status === 'active') return 'connected'
    return status === 'error' ? 'needs_attention' : 'disconnected'
  }

  world.on('GET /api/dashboard/integration/:provider', ({ params: { provider }, query }) => {
    const widget = WIDGETS[provider]
    if (!widget || statusOf(provider) !== 'connected')
      throw refuse(409, 'This tool is not connected.')
    // The time stays the same between reads until the app asks for fresh data, so it doesn't
    // suggest a sync that nobody requested.
    if (query.get('fresh') === '1' || !synced.has(provider))
      synced.set(provider, new Date().toISOString())
    const sources = widget.sources.map((label) => ({ key: label, label }))
    // Without a stored choice, the first source applies. The position of the source decides how
    // many items are skipped: the second source leaves out the first item, and numbering starts
    // again at 1.
    const selected = sources.find(({ key }) => key === chosen.get(provider)) ?? sources[0]
    return {
      synced_at: synced.get(provider),
      source_label: widget.source_label,
      sources,
      selected_source: selected ?? null,
      // Each source has some of them.
      items: widget.items
        .slice(selected ? sources.indexOf(selected) : 0)
        .map((item, place) => ({ id: place + 1, updated_at: synced.get(provider), ...item })),
      error: null,
    }
  })
  world.on('PUT /api/dashboard/integration-source', ({ json }) => {
    const { provider = '', source_key = '' } = json<{ provider: string; source_key: string }>()
    if (!WIDGETS[provider]?.sources.includes(source_key))
      throw refuse(422, 'There is no such source.')
    chosen.set(provider, source_key)
  })
  return {
    integration_widgets: () =>
      Object.fromEntries(
        PROVIDERS.map((provider) => [
          provider,
          {
            name: world.use(integrations).service(provider).name,
            status: statusOf(provider),
          },
        ]),
      ),
  }
}
