import type { World } from '../world.ts'

/** The home screen's sections, each with a version by which the app notices changes. */
export default function dashboard(world: World) {
  const sections = new Map<string, Section>()
  const section = (name: string, read: () => unknown) => {
    sections.set(name, { read, json: '', version: 0 })
  }
  for (const [name, sample] of Object.entries(SAMPLE)) section(name, () => sample)

  const actor = 'maya'
  const versions = () =>
    Object.fromEntries([...sections].map(([name, entry]) => [name, versionOf(entry)]))

  world.on('GET /api/dashboard/changes', () => ({ actor, versions: versions() }))
  world.on('GET /api/dashboard/workspace', ({ query }) => {
    const wanted = query.getAll('sections[]')
    const sent = [...sections].filter(([name]) => wanted.length === 0 || wanted.includes(name))
    return {
      ...Object.fromEntries(sent.map(([name, { read }]) => [name, read()])),
      _refresh: { actor, versions: versions() },
    }
  })

  return {
    /**
     * Gives a section from the feature's own records, in the place of the sample:
     * `world.use(dashboard).section('plans', () => …)`. Its times must not move by themselves, since
     * whatever changes in it counts as news.
     */
    section,
  }
}

interface Section {
  read: () => unknown
  /** As it was when it got its version. */
  json: string
  version: number
}

function versionOf(section: Section): number {
  const json = JSON.stringify(section.read())
  if (json !== section.json) Object.assign(section, { json, version: section.version + 1 })
  return section.version
}

const PREFERENCES = {
  selected_modules: [],
  mobile_selected_modules: null,
  available_modules: [],
  layout_columns: 2,
  mobile_layout: 'compact',
  desktop_greeting: 'full',
  mobile_greeting: 'full',
  calendar_horizon_weeks: 2,
  calendar_horizon_options: [1, 2, 4],
  pinned_routine_ids: [],
  max_pinned_routines: 4,
  custom_presets: [],
  active_preset_id: null,
  max_custom_presets: 5,
  quick_templates: [
    { key: 'none', label: 'Greeting only', description: 'Start with a clear page' },
  ],
  active_template_key: 'none',
  storage_ready: true,
}

const SAMPLE = {
  preferences: PREFERENCES,
  briefing: { key: 'none', dismissed: true, title: '', intro: '', items: [], action_prompt: '' },
  background_research: [],
  calendar: { sources: [], selected_source: null, events: [], snapshot: null, error: null },
  capabilities: { image_generation: true, office_file_generation: true },
  routines: { eligible: false, available: [], pinned: [], findings: [] },
}
