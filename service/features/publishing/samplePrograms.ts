/*
 * Builds sample programs for two channels, newsletters and website articles, and returns them
 * without storing them. Each program spreads shared defaults and then overrides what differs.
 * Occurrence times come from the program's cadence, so the samples move along with the day they
 * are created. Ids for occurrences and events are drawn from the caller's counter as the literals
 * are evaluated from top to bottom; the programs themselves carry no id.
 */
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import type { NewsletterDraft } from '../newsletters/drafts.ts'
import type { Audience } from './audiences.ts'
import { getScheduledTimes, type Cadence } from './cadence.ts'
import type { Occurrence, Program } from './plans.ts'

const ZONE = 'America/New_York'
const MONTHLY: Cadence = { frequency: 'monthly', ordinal: 1, weekday: 2, time: '09:00' }
const FRIDAYS: Cadence = { frequency: 'weekly', weekday: 5, time: '12:00' }

/**
 * Topic and status are required because createSampleOccurrences has no default for them. It fills
 * in the id, sequence number, topic mode and time when these are left out.
 */
type SampleOccurrence = Partial<Occurrence> & Pick<Occurrence, 'topic' | 'status'>

/** Creates sample publishing plans: an active, a paused and a completed one for each channel. */
export function createSamplePublishingPrograms(
  siteId: number | undefined,
  [customers, neighbors]: Audience[],
  drafts: NewsletterDraft[],
  nextId: () => number,
): Partial<Program>[] {
  /** Creates past and future newsletters or articles, in chronological order. */
  const createSampleOccurrences = (
    cadence: Cadence,
    pastOccurrences: SampleOccurrence[],
    upcomingOccurrences: SampleOccurrence[],
  ): Occurrence[] => {
    // The past times are reversed so that they run forward like the upcoming ones. The list must
    // line up with the occurrences by index: with two past and three upcoming ones, 0 and 1 are
    // past times and 2 to 4 are future ones. Too few past times would shift the later ones.
    const moments = [
      ...getScheduledTimes(cadence, ZONE, pastOccurrences.length, true).toReversed(),
      ...getScheduledTimes(cadence, ZONE, upcomingOccurrences.length),
    ]
    // The spread comes last so that an occurrence can replace a default. “Ice dams” has index 2 in
    // its program and sets its own time, a minute ago, so moments[2] goes unused and the next
    // topic still gets moments[3]. The current time is used where an index has no moment.
    return [...pastOccurrences, ...upcomingOccurrences].map((issue, index) => ({
      id: nextId(),
      sequence_no: index + 1,
      topic_mode: 'approved_topic',
      scheduled_for: moments[index] ?? dateTimeFromNow(0),
      ...issue,
    }))
  }
  // A negative number of days lies in the past. The days are set by hand and not derived from the
  // cadence, so they don't follow the times of the occurrences.
  const createActivityEvent = (title: string, daysFromToday: number, message: string) => ({
    id: nextId(),
    title,
    created_at: dateTimeFromNow(daysFromToday),
    message,
  })
  // Programs without events of their own share this one empty array, so changing it in place would
  // affect each of them. Keys written after the spread win, which is how a program becomes paused
  // or completed.
  const usual = {
    status: 'active',
    approval_mode: 'standing',
    timezone: ZONE,
    list_id: null,
    site_id: null,
    thread_id: null,
    authorization_expires_at: dateTimeFromNow(150),
    events: [],
  } satisfies Partial<Program>
  // Audiences are taken by position: the first is the default, and the paused newsletter swaps in
  // the second. A missing one gives null.
  const newsletter = { ...usual, channel: 'mailchimp', list_id: customers?.id ?? null } as const
  const articles = { ...usual, channel: 'wordpress', site_id: siteId ?? null } as const
  return [
    {
      ...newsletter,
      name: 'Monthly roof letter',
      objective: 'One useful tip about roofs each month to keep us top of mind.',
      approval_mode: 'approve_each',
      cadence: MONTHLY,
      occurrences: createSampleOccurrences(
        MONTHLY,
        [
          {
            topic: 'Ready for the storm season',
            status: 'sent',
            performance: { open_rate: 48, click_rate: 7, unsubscribes: 1 },
          },
          {
            topic: 'What our guarantee covers',
            status: 'sent',
            performance: { open_rate: 44, click_rate: 5, unsubscribes: 0 },
          },
        ],
        [
          {
            topic: 'Ice dams, and how to stop them',
            status: 'awaiting_approval',
            draft_id: drafts.find(({ subject }) => subject.startsWith('Ice dams'))?.id,
            input_request: 'Review this issue, then approve it or request changes.',
          },
          { topic: 'Spring roof check', status: 'planned' },
          { topic: 'Gutters in ten minutes', status: 'planned' },
        ],
      ),
      events: [
        createActivityEvent(
          'Issue prepared',
          -1,
          '**Ice dams, and how to stop them** is ready for review.',
        ),
        createActivityEvent('Issue sent', -24, '**What our guarantee covers** went to 212 people.'),
      ],
    },
    {
      ...newsletter,
      name: 'Storm tips for the street',
      status: 'paused',
      objective: 'What neighbors can do before and after a storm.',
      list_id: neighbors?.id ?? null,
      cadence: FRIDAYS,
      occurrences: createSampleOccurrences(
        FRIDAYS,
        [],
        [{ topic: 'Loose shingles', status: 'planned' }],
      ),
    },
    {
      ...newsletter,
      name: 'Summer of gutters',
      status: 'completed',
      objective: 'A short series about gutters.',
      cadence: MONTHLY,
      authorization_expires_at: dateTimeFromNow(-60),
      occurrences: [],
    },
    {
      ...articles,
      name: 'Roof advice on Fridays',
      objective: 'Clear answers to the questions customers ask on the phone.',
      cadence: FRIDAYS,
      occurrences: createSampleOccurrences(
        FRIDAYS,
        [
          {
            topic: 'Slate or shingles?',
            status: 'published',
            provider_status: 'publish',
            provider_verified_at: dateTimeFromNow(-6),
          },
          {
            topic: 'Skylights that stay dry',
            status: 'failed',
            error_message: 'The website rejected the image. Upload another one.',
          },
        ],
        [
          { topic: 'Ice dams', status: 'executing', scheduled_for: getIsoTimeMinutesAgo(1) },
          { topic: 'Reading a roofing quote', status: 'scheduled', provider_status: 'future' },
          { topic: 'Moss: harmless or not?', status: 'planned' },
        ],
      ),
      events: [
        createActivityEvent('Article failed', -6, '**Skylights that stay dry** was not published.'),
      ],
    },
    {
      ...articles,
      name: 'Storm season',
      status: 'paused',
      objective: 'A series for our busiest weeks.',
      cadence: FRIDAYS,
      authorization_expires_at: dateTimeFromNow(-9),
      occurrences: createSampleOccurrences(
        FRIDAYS,
        [],
        [{ topic: 'After the storm', status: 'planned' }],
      ),
    },
    {
      ...articles,
      name: 'Before and after',
      status: 'completed',
      objective: 'Finished roofs in photos.',
      cadence: MONTHLY,
      occurrences: [],
    },
  ]
}
