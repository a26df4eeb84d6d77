/*
 * Turns logged hours into entries for the assistant: each time entry from `time` becomes a record
 * titled by its project, and its work date also serves as the date of its last change.
 */
import type { Topic } from '../../assistant/topics.ts'
import time from './time.ts'

export const topics: readonly Topic[] = [
  {
    called: 'time entries',
    pattern: /\b(?:hours|time tracke?r?(?:ing)?|timers?|time entries|flagged|who worked)\b/i,
    panel: 'time_tracking',
    example: 'How many hours have I logged this week?',
    entries: (world) =>
      world
        .use(time)
        .all()
        .map(({ id, worker_name, project_name, hours, work_date, description }) => ({
          id,
          title: project_name,
          on: work_date,
          changed: work_date,
          facts: { Hours: `${hours} h`, By: worker_name, What: description },
        })),
  },
]
