import type { World } from '../world.ts'

/** The home screen's sections, each with a version by which the app notices changes. */
export default function dashboard(world: World) {
  const sections: Record<string, unknown> = {
    preferences: PREFERENCES,
    briefing: { key: 'none', dismissed: true, title: '', intro: '', items: [], action_prompt: '' },
    background_research: [],
    calendar: { sources: [], selected_source: null, events: [], snapshot: null, error: null },
    capabilities: { image_generation: true, office_file_generation: true },
    routines: { eligible: false, available: [], pinned: [], findings: [] },
  }
  const actor = 'maya'
  const versions = () => Object.fromEntries(Object.keys(sections).map((key) => [key, 1]))

  world.on('GET /api/dashboard/changes', () => ({ actor, versions: versions() }))
  world.on('GET /api/dashboard/workspace', ({ query }) => {
    const wanted = query.getAll('sections[]')
    const sent = Object.entries(sections).filter(
      ([key]) => wanted.length === 0 || wanted.includes(key),
    )
    return { ...Object.fromEntries(sent), _refresh: { actor, versions: versions() } }
  })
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
