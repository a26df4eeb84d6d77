import { splitIntoNonEmptyParts } from './generatedDrafts.ts'

export const NEW_AUTOMATION = {
  instructions: '',
  topics: '',
  words: 500,
  domains: '',
  /** Start date, such as "2026-03-01". */
  starts: '',
  ends: '',
  /** Monday is 1. */
  weekday: 5,
  time: '09:00',
  timezone: 'UTC',
  /** Number of days from the publication of an event to its start. */
  days_after: 7,
  event_time: '15:00',
  minutes: 60,
  venue: '',
  has_image: true,
  review: 'review' as 'review' | 'automatic',
}
type NewAutomation = typeof NEW_AUTOMATION & { kind: 'blog' | 'event' }

export function getAutomationRequestBody(automation: NewAutomation) {
  const { kind, instructions, timezone, starts, ends } = automation
  const domains = splitIntoNonEmptyParts(automation.domains, ',')
  const topics = splitIntoNonEmptyParts(automation.topics)
  return {
    objective: instructions,
    timezone,
    start_at: `${starts} 00:00:00`,
    end_at: `${ends} 23:59:59`,
    cadence: { frequency: 'weekly', weekday: automation.weekday, time: automation.time },
    topic_plan: (topics.length > 0 ? topics : [instructions]).map((topic) => ({
      topic,
      mode: domains.length > 0 ? 'research' : 'company_input',
    })),
    source_policy: { approved_domains: domains, max_source_age_days: 30 },
    content_policy: {
      kind,
      word_count: automation.words,
      generate_image: automation.has_image,
      ...(kind === 'event' && {
        event: {
          offset_days: automation.days_after,
          time: automation.event_time,
          duration_minutes: automation.minutes,
          venue: automation.venue,
        },
      }),
    },
    auto_publish: automation.review === 'automatic',
    notification_preferences: { email_action_required: true, email_completion: true },
  }
}
