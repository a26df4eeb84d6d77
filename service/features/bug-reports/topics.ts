import { titleCaseKey } from '../../../src/lib/text.ts'
import type { Topic } from '../../assistant/topics.ts'
import bugReports from './bugReports.ts'

export const topics: readonly Topic[] = [
  {
    called: 'bug reports',
    pattern: /\bbugs?(?: reports?)?\b/i,
    states: ['new', 'in progress', 'resolved', 'closed', 'critical', 'high', 'medium', 'low'],
    panel: 'bug_reports',
    example: 'Which bug reports are critical?',
    entries: (world) =>
      world
        .use(bugReports)
        .all()
        .map(({ id, title, status, severity, created_at, reporter_name, description }) => ({
          id,
          title,
          is: [titleCaseKey(status).toLowerCase(), severity],
          changed: created_at,
          facts: { Severity: severity, From: reporter_name },
          text: description,
        })),
  },
]
