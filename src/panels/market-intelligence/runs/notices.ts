import type { ResearchRun } from '../records.ts'

/**
 * Returns the key under which a dismissed notice about research is remembered. It contains the
 * status of the research, so that the notice reappears when the status changes.
 */
export const getRunNoticeKey = ({ id, status, finished_at }: ResearchRun): string =>
  `run:${id}:${status}:${finished_at}`

/**
 * The statuses for which there are notices, with their labels. Research that needs attention has
 * ended, but the user should look at its result.
 */
const STATUS_LABELS: Record<string, string> = {
  needs_attention: 'Needs attention',
  queued: 'Waiting',
  running: 'In progress',
}

const KIND_LABELS: Record<string, string> = {
  residential_areas: 'Residential areas',
  apollo_phone: 'Contact lookup',
  enrichment: 'Business research',
  deep_research: 'Deep research',
  market_report: 'Market report',
}

export const getResearchRunTitle = ({ kind, status }: ResearchRun): string =>
  `${KIND_LABELS[kind] ?? 'Research'} · ${STATUS_LABELS[status] ?? status}`

export const needsAttention = ({ status }: ResearchRun): boolean => status === 'needs_attention'

/**
 * Returns the background research that is waiting, running or needs attention. Leaves out research
 * whose notice the user has dismissed.
 */
export const getActiveResearchRuns = (
  runs: readonly ResearchRun[] | null,
  dismissedKeys: readonly string[],
): ResearchRun[] =>
  (runs ?? []).filter(
    (run) => run.status in STATUS_LABELS && !dismissedKeys.includes(getRunNoticeKey(run)),
  )

const isContactLookup = ({ kind, result_id }: ResearchRun) =>
  kind === 'apollo_phone' && result_id !== null

export const getContactLookupsOfBusiness = (runs: readonly ResearchRun[], businessId: number) =>
  runs.filter((run) => isContactLookup(run) && run.result_id === businessId)

/**
 * Groups background research for the notices. The contact lookups of each business form one group,
 * with those that need attention first. Leaves out lookups for the businesses in
 * `businessIdsWithVisiblePeople`, which are displayed next to the people.
 */
export function groupRunsForNotices(
  runs: readonly ResearchRun[],
  businessIdsWithVisiblePeople: ReadonlySet<number>,
): ResearchRun[][] {
  const groups = new Map<string, ResearchRun[]>()
  for (const [index, run] of runs.entries()) {
    if (isContactLookup(run) && businessIdsWithVisiblePeople.has(run.result_id ?? 0)) continue
    const key = isContactLookup(run) ? `business ${run.result_id}` : `run ${index}`
    const group = groups.get(key) ?? []
    groups.set(key, needsAttention(run) ? [run, ...group] : [...group, run])
  }
  return [...groups.values()]
}

/**
 * Returns a key that changes when research on a list finishes, so that its data can be reloaded.
 * Without `listId`, research on any list counts.
 */
export const getEndedRunsKey = (runs: readonly ResearchRun[], listId?: number): string =>
  runs
    .filter(
      ({ kind, resource_id, status }) =>
        // The `resource_id` of these is the id of a comparison, not of a list.
        kind !== 'residential_areas' &&
        (listId === undefined || resource_id === listId) &&
        ['complete', 'partial', 'needs_attention'].includes(status),
    )
    .map(({ id, status }) => `${id}:${status}`)
    .join('|')
