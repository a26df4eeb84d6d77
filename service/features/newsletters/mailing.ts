/*
 * Simulates the connected mailing service with lists of draft, scheduled and sent newsletters that
 * live in memory. The lists are filled once at startup, and sending adds to the sent ones. The
 * overview is put together anew on each call, so it shows the current lists. Sent newsletters and
 * their figures are two parallel arrays matched by index, so they have to grow together. The
 * drafts here are separate from the table in drafts.ts.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import audiences, { type Audience } from '../publishing/audiences.ts'

/**
 * The title, subject and times are optional because a draft can consist of just an id, a status,
 * an audience and a creation time, like the second sample draft.
 */
interface Newsletter {
  id: string
  status: string
  list_id: number | undefined
  list_name: string | undefined
  create_time: string
  title?: string
  subject_line?: string
  preview_text?: string
  send_time?: string | null
  archive_url?: string | null
  type?: string
}

/**
 * The click rate can be missing, as it is for a newsletter that was just sent.
 */
interface Figures {
  open_rate: number
  click_rate?: number
  emails_sent: number
  unsubscribed: number
}

/** Endpoints for the connected mailing service, with its newsletters, statistics and templates. */
export default function mailingService(world: World) {
  const lists = world.use(audiences)
  const [customers, neighbors] = lists.all()
  // The default also applies when undefined is passed, so a missing second audience falls back to
  // the first. If there are no audiences at all, both fields are undefined.
  const getAudienceFields = (audience = customers) => ({
    list_id: audience?.id,
    list_name: audience?.name,
  })

  // Builds a sent newsletter that was created three days before it went out: -24 gives a creation
  // date 27 days ago. Other states spread this result and then override fields, so the overrides
  // have to come after the spread.
  const createSampleNewsletter = (
    id: string,
    title: string,
    daysFromToday: number,
    audience = customers,
  ) => ({
    id,
    title,
    subject_line: title,
    status: 'sent',
    type: 'regular',
    ...getAudienceFields(audience),
    create_time: dateTimeFromNow(daysFromToday - 3),
    send_time: dateTimeFromNow(daysFromToday, '09:00'),
    archive_url: `https://mail.example/archive/${id}`,
  })
  const drafts: Newsletter[] = [
    {
      ...createSampleNewsletter('c81f0a', 'Ice dams, and how to stop them', -1),
      preview_text: 'Three signs you can see from the street.',
      status: 'save',
      send_time: null,
      archive_url: null,
    },
    {
      id: 'c81f0b',
      status: 'save',
      ...getAudienceFields(neighbors),
      create_time: dateTimeFromNow(-12),
    },
  ]
  const scheduled: Newsletter[] = [
    {
      ...createSampleNewsletter('c77d21', 'Spring roof check: book your free look', 6, neighbors),
      preview_text: 'It takes half an hour, and we’ll send you the photos.',
      status: 'schedule',
      create_time: dateTimeFromNow(-2),
    },
  ]
  // The newest comes first. Keep this order in step with the figures below.
  const sent: Newsletter[] = [
    createSampleNewsletter('c70a93', 'What our guarantee covers', -24),
    createSampleNewsletter('c6b4e8', 'Storm season: the first hour', -41, neighbors),
    createSampleNewsletter('c61d02', 'Ready for the storm season', -55),
  ]
  // Each entry belongs to the sent newsletter at the same index, so the open rate of 44.3 is for
  // “What our guarantee covers”.
  const figures: Figures[] = [
    { open_rate: 44.3, click_rate: 5.1, emails_sent: 212, unsubscribed: 0 },
    { open_rate: 31.8, click_rate: 2.4, emails_sent: 1376, unsubscribed: 9 },
    { open_rate: 48, emails_sent: 209, unsubscribed: 1 },
  ]

  return {
    /** Adds a newsletter to the list of those that were sent. Its statistics start at 0. */
    send(title: string, audience: Audience) {
      // One timestamp serves both fields. It replaces the sample times, which would be three days
      // ago and 09:00 today.
      const now = new Date().toISOString()
      sent.unshift({
        ...createSampleNewsletter(`c${world.nextId()}`, title, 0, audience),
        create_time: now,
        send_time: now,
      })
      // Added at the front like the newsletter itself. Without this, every older report would show
      // the figures of its neighbor.
      figures.unshift({ open_rate: 0, emails_sent: audience.member_count, unsubscribed: 0 })
    },
    // In the reports, the title is taken out and returned as campaign_title, and the figures are
    // merged in by index.
    getOverview: () => ({
      connected: world.use(integrations).isConnected('mailchimp'),
      drafts: drafts.length,
      scheduled: scheduled.length,
      audiences: lists.all(),
      campaigns: [...drafts, ...scheduled, ...sent],
      draft_campaigns: drafts,
      scheduled_campaigns: scheduled,
      templates: [
        {
          id: 4101,
          name: 'One column, large picture',
          active: true,
          type: 'user',
          category: 'Newsletter',
          date_created: dateTimeFromNow(-300),
          date_edited: dateTimeFromNow(-40),
        },
        {
          id: 4102,
          name: 'Old holiday card',
          active: false,
          type: 'user',
          date_created: dateTimeFromNow(-700),
        },
      ],
      reports: sent.map(({ title, ...report }, index) => ({
        ...report,
        ...figures[index],
        campaign_title: title,
      })),
      errors: {},
    }),
  }
}
