import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import { dashboardPreferences } from './preferences.ts'
import { createSampleBriefing, createSampleDashboardSections } from './sample.ts'

/**
 * Endpoints for the sections of the home screen. Each section has a version number, so that the app
 * can see whether it has changed.
 */
export default function dashboard(world: World) {
  const sections = new Map<string, Section>()
  const registerSection = (name: string, read: () => unknown) => {
    sections.set(name, { read, json: '', version: 0 })
  }
  for (const [name, sample] of Object.entries(createSampleDashboardSections()))
    registerSection(name, () => sample)

  const preferences = dashboardPreferences(world)
  registerSection('preferences', preferences.getPreferences)

  const briefing = createSampleBriefing()
  registerSection('briefing', () => briefing)
  world.on('PUT /api/dashboard/briefing/dismiss', ({ json }) => {
    briefing.dismissed ||= json()['briefing_key'] === briefing.key
  })

  const getCurrentUserId = () => world.use(session).user.id
  const refreshAndGetSectionVersions = () =>
    Object.fromEntries(
      [...sections].map(([name, entry]) => [name, updateSectionVersionIfChanged(entry)]),
    )

  world.on('GET /api/dashboard/changes', () => ({
    actor: getCurrentUserId(),
    versions: refreshAndGetSectionVersions(),
  }))
  world.on('GET /api/dashboard/workspace', ({ query }) => {
    const requestedSections = query.getAll('sections[]')
    const sent = [...sections].filter(
      ([name]) => requestedSections.length === 0 || requestedSections.includes(name),
    )
    return {
      ...Object.fromEntries(sent.map(([name, { read }]) => [name, read()])),
      _refresh: { actor: getCurrentUserId(), versions: refreshAndGetSectionVersions() },
    }
  })

  return {
    preferences,
    /**
     * Adds a section to the dashboard: `world.use(dashboard).registerSection('plans', () => …)`.
     * Its data must not include values that change with time, because each change counts as an
     * update.
     */
    registerSection,
  }
}

interface Section {
  read: () => unknown
  /** Content of the dashboard section as JSON. If it changes, the section gets a new version. */
  json: string
  version: number
}

function updateSectionVersionIfChanged(section: Section): number {
  const json = JSON.stringify(section.read())
  if (json !== section.json) Object.assign(section, { json, version: section.version + 1 })
  return section.version
}
