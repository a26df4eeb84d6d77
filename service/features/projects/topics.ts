/*
 * Describes projects to the assistant, so that it can answer questions about them. `entries` reads
 * the tables each time it is called and maps each project to the general fields of a topic.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import type { Topic } from '../../assistant/topics.ts'
import { dateFromNow } from '../../company/dates.ts'
import people from '../users/people.ts'
import projects from './projects.ts'

export const topics: readonly Topic[] = [
  {
    called: 'projects',
    pattern: /\b(?:projects?|jobs?)\b/i,
    states: ['active', 'late', 'on hold', 'completed', 'archived'],
    panel: 'projects',
    example: 'Which projects are due this month?',
    entries(world) {
      const { getName } = world.use(people)
      return world
        .use(projects)
        .all()
        .map((project) => {
          const { id, project_name, company_name, status, due_date, budget, members } = project
          // Late isn't a stored status but is derived here: only active projects with a due date
          // can be late. The comparison is strict, so a project that is due today isn't late yet.
          const isLate = status === 'active' && due_date !== null && due_date < dateFromNow(0)
          // Statuses are shown with a space, so `on_hold` becomes the “on hold” in `states`.
          return {
            id,
            title: project_name,
            is: [status.replace('_', ' '), isLate && 'late'],
            on: due_date,
            changed: project.start_date,
            needs: isLate ? 'It’s past its end date.' : null,
            facts: {
              Customer: company_name,
              Budget: budget === null ? null : formatMoney(budget),
              Lead: getName(members[0]),
            },
            text: [project.description, project.notes].filter(Boolean).join('\n\n'),
          }
        })
    },
  },
]
