/*
 * Serves the dashboard's tool widgets from sample content that is fixed when the module loads. The
 * registered section reports a name and status for each entry of PROVIDERS, and a separate request
 * then loads the items of one widget. Choosing a source only stores its key, which the next load
 * of that widget reads to decide what to show. The choices and sync times live in two maps, one
 * entry per provider, that belong to the world and not to a user, while connection status is asked
 * of the integrations on each request.
 */
import { JOBS, PEOPLE } from '../../company/company.ts'
import { refuse, type World } from '../../world/world.ts'
import dashboard from '../home/dashboard.ts'
import integrations from './integrations.ts'

const PROVIDERS = ['jira', 'jobnimbus', 'slack', 'github', 'mailchimp']

/**
 * Dashboard widgets with the latest records of connected tools. Each widget shows one source at a
 * time, such as a Slack channel.
 */
export default function dashboardWidgets(world: World) {
  const selectedSources = new Map<string, string>()
  const syncTimes = new Map<string, string>()

  // Reduces the stored status to three values. Both "connected" and "active" count as connected,
  // and anything else except "error" becomes "disconnected".
  const getConnectionStatus = (provider: string) => {
    const { connection_status: status } = world.use(integrations).getService(provider)
    if (status === 'connected' || status === 'active') return 'connected'
    return status === 'error' ? 'needs_attention' : 'disconnected'
  }

  world.on('GET /api/dashboard/integration/:provider', ({ params: { provider }, query }) => {
    const widget = WIDGETS[provider]
    if (!widget || getConnectionStatus(provider) !== 'connected')
      throw refuse(409, 'This tool is not connected.')
    // The first load sets the sync time and later loads repeat it, until a request with fresh=1
    // replaces it.
    if (query.get('fresh') === '1' || !syncTimes.has(provider))
      syncTimes.set(provider, new Date().toISOString())
    const sources = widget.sources.map((label) => ({ key: label, label }))
    // Without a stored choice the first source is used. The position also decides how many items
    // remain: of Slack's two, #crew shows 2, #office 1 and #suppliers 0.
    const selected = sources.find(({ key }) => key === selectedSources.get(provider)) ?? sources[0]
    return {
      synced_at: syncTimes.get(provider),
      source_label: widget.source_label,
      sources,
      selected_source: selected ?? null,
      // All sources of a widget, such as Slack channels, share the same sample items. To make them
      // look different, each source omits one more item than the previous one.
      items: widget.items
        .slice(selected ? sources.indexOf(selected) : 0)
        .map((item, index) => ({ id: index + 1, updated_at: syncTimes.get(provider), ...item })),
      error: null,
    }
  })
  world.on('PUT /api/dashboard/integration-source', ({ json }) => {
    const { provider = '', source_key = '' } = json<{ provider: string; source_key: string }>()
    // An unknown provider yields undefined here, so it is refused just like an unknown source.
    // Nothing is stored before this check.
    if (!WIDGETS[provider]?.sources.includes(source_key))
      throw refuse(422, 'This source no longer exists.')
    selectedSources.set(provider, source_key)
  })
  world.use(dashboard).registerSection('integration_widgets', () =>
    Object.fromEntries(
      PROVIDERS.map((provider) => [
        provider,
        {
          name: world.use(integrations).getService(provider).name,
          status: getConnectionStatus(provider),
        },
      ]),
    ),
  )
}

/**
 * Names are picked by position, so reordering JOBS or PEOPLE changes the sample items.
 */
const [harborStreet, bakery, oakLane] = JOBS
const [, tom] = PEOPLE

interface Widget {
  source_label: string
  /**
   * Each label is also the key that clients send back to select the source.
   */
  sources: string[]
  items: { title: string; status?: string; assignee?: string; detail?: string; url?: string }[]
}

/** Sample content of the dashboard widgets, by the key of the integration. */
const WIDGETS: Record<string, Widget | undefined> = {
  slack: {
    source_label: 'Channel',
    sources: ['#crew', '#office', '#suppliers'],
    items: [
      {
        title: 'Ladder is back in the van',
        assignee: tom.name,
        url: 'https://brightwater.slack.example/1',
      },
      { title: 'Who’s taking the trailer tomorrow?', detail: '3 replies' },
    ],
  },
  jobnimbus: {
    source_label: 'Board',
    sources: ['Jobs', 'Repairs'],
    items: [
      { title: harborStreet.name, status: 'Quoted' },
      { title: bakery.name, status: 'Quoted' },
      { title: oakLane.name, status: 'Scheduled', assignee: tom.name },
    ],
  },
}
