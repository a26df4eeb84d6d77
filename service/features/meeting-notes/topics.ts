/*
 * Describes meetings to the assistant as a searchable topic, by turning each stored meeting into
 * an entry with a state, a date, people and one block of text. Entries are built from the stored
 * meetings whenever they are requested.
 */
import type { Topic } from '../../assistant/topics.ts'
import meetings from './meetings.ts'

/**
 * Several stored statuses share one spoken state. A status without a key here, such as “failed”,
 * is passed on unchanged.
 */
const STATES: Record<string, string> = {
  complete: 'finished',
  transcribed: 'finished',
  uploading: 'being processed',
  transcribing: 'being processed',
  analyzing: 'being processed',
  draft: 'not recorded yet',
}

export const topics: readonly Topic[] = [
  {
    called: 'meetings',
    pattern: /\b(?:meetings?|recordings?)\b/i,
    states: ['finished', 'failed', 'archived'],
    panel: 'meeting_notes',
    example: 'What did we promise Joan Milton in our last meeting?',
    // Empty parts are filtered out before joining, so an action item without a deadline gets no
    // trailing comma, and a missing summary leaves no blank paragraph.
    entries: (world) =>
      world
        .use(meetings)
        .all()
        .map((meeting) => ({
          id: meeting.id,
          title: meeting.title,
          is: [STATES[meeting.status] ?? meeting.status],
          on: meeting.meeting_date,
          about: [meeting.client_name],
          needs: meeting.error_message,
          facts: { With: meeting.attendees.join(', ') },
          next:
            meeting.status === 'transcribed'
              ? 'The transcript is ready. You can create notes in the panel.'
              : null,
          text: [
            meeting.summary,
            meeting.action_items
              .map(({ assignee, task, deadline }) =>
                [`- ${assignee}: ${task}`, deadline].filter(Boolean).join(', '),
              )
              .join('\n'),
            meeting.notes,
          ]
            .filter(Boolean)
            .join('\n\n'),
        })),
  },
]
