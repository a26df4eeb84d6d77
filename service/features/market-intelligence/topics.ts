/*
 * Turns the saved lists, area comparisons, reports and business plans into entries of one common
 * shape, so that the assistant can talk about them as a single topic. The entries are built from
 * the current tables at the time of the call, and come back with the latest change first.
 */
import type { Entry, Topic } from '../../assistant/topics.ts'
import marketAreas from './areas.ts'
import marketIntelligence from './businesses.ts'
import marketReports from './reports.ts'

export const topics: readonly Topic[] = [
  {
    called: 'saved research results',
    pattern:
      /\bmarket (?:research|intelligence)\b|\bresearch\b|\bcompetitors?\b|\bneighbou?rhoods?\b|\bmany (?:houses|homes)\b/i,
    states: ['list', 'competitors', 'areas', 'report'],
    panel: 'market_intelligence',
    example: 'Find property managers in Port Alder',
    entries(world) {
      const { lists } = world.use(marketIntelligence)
      const { reports, plans } = world.use(marketReports)
      // Facts count everything, while the text is a short preview: a list of 12 businesses says
      // “12 businesses” but prints five lines, and an area comparison prints at most four. A
      // comparison without a result leaves both undefined. `needs` is filled only for failed
      // research or a comparison that needs attention, and is otherwise null or absent.
      const allEntries: Entry[] = [
        ...lists
          .all()
          .map(({ id, title, results, search_mode, enrichment_status, updated_at }) => ({
            id,
            title,
            is: [search_mode === 'competitive' ? 'competitors' : 'list'],
            changed: updated_at,
            needs: enrichment_status === 'failed' ? 'The research failed. Start it again.' : null,
            facts: { Businesses: `${results.length} businesses` },
            text: results
              .slice(0, 5)
              .map(({ name, phone, website }) =>
                [`- ${name}`, phone, website].filter(Boolean).join(', '),
              )
              .join('\n'),
          })),
        ...world
          .use(marketAreas)
          .all()
          .map(({ id, input, status, note, created_at, result }) => ({
            id,
            title: `${input.service} around ${input.locations.join(' and ')}`,
            is: ['areas'],
            changed: created_at ?? null,
            needs: status === 'needs_attention' ? note : null,
            facts: { Areas: result?.areas && `${result.areas.length} ZIP areas` },
            text: result?.areas
              ?.slice(0, 4)
              .map(
                ({ zip, households, older_housing_pct: old }) =>
                  `- ${zip}: ${households} households, ${old}% in older houses`,
              )
              .join('\n'),
          })),
        ...reports.all().map(({ id, title, created_at, ai_report }) => ({
          id,
          title,
          is: ['report'],
          changed: created_at,
          text: ai_report,
        })),
        ...plans.all().map(({ id, title, created_at, text }) => ({
          id,
          title,
          is: ['business plan'],
          changed: created_at,
          text,
        })),
      ]
      // Compares the dates as text, which is chronological as long as they share one ISO format.
      // An entry without a date counts as an empty string and goes to the end.
      return allEntries.toSorted((a, b) => (b.changed ?? '').localeCompare(a.changed ?? ''))
    },
  },
]
