/*
 * Lists the messages from a site's forms, lets people label them and passes them on to the lead
 * tracker. The state of a message is in its `moderation`: a status of null means that nobody has
 * classified it yet, `forms-review` fills it in later through a job, and `forms-moderate` sets it
 * by hand. `forms-lead` copies a message into the table of the lead tracker and leaves the message
 * itself unchanged. The settings live in a variable of the world's instance and are returned with
 * the list.
 */
import { CUSTOMERS } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import leadTracker from '../lead-tracker/leads.ts'
import hostedWorkspace, { getSearchResultsPage } from './hostedWorkspace.ts'

interface Moderation {
  status: string | null
  reason: string | null
  /**
   * Starts at 1 and goes up with each label set by hand. A label based on an older number is
   * refused.
   */
  revision: number
  /**
   * The status that a person has chosen, or null as long as nobody has.
   */
  human_label: string | null
}

/** A message that a visitor has sent with a form on the site. */
interface Message {
  id: number
  title: string
  status: string
  created_at: string
  /**
   * JSON text with `name`, `email` and `message`, which `forms-lead` parses again.
   */
  payload_json: string
  moderation: Moderation
}

/**
 * Endpoints for messages that visitors have sent with the forms of a hosted site, and for how the
 * assistant classifies these messages.
 */
export default function hostedForms(world: World) {
  const { registerSection, registerAction } = world.use(hostedWorkspace)
  // Replaced as a whole on each save, hence `let`. The cast on the owner keeps the type from
  // narrowing to null, since `typeof settings` also describes the request.
  let settings = {
    ai_enabled: true,
    auto_leads: false,
    guidance:
      'We want inquiries about roofs, gutters, and storm damage. Ignore web design and loan offers.',
    owner_user_id: null as number | null,
  }
  const messages = world.table<Message>({ item: 'message' })
  // The position is also the age in days: the first message is from today, the second from
  // yesterday. `status` on the message is separate from the status in its moderation.
  for (const [index, [subject, from, text, status]] of MESSAGES.entries())
    messages.add({
      title: subject,
      status: 'received',
      created_at: `${dateFromNow(-index)} 14:15:00`,
      payload_json: JSON.stringify({ name: from.name, email: from.email, message: text }),
      moderation: {
        status,
        reason: status === 'spam' ? 'An unsolicited offer.' : null,
        revision: 1,
        human_label: null,
      },
    })

  // Accepts null as a status, which is how unclassified messages are counted.
  const countMessagesWithModerationStatus = (...statuses: (string | null)[]) =>
    messages.all().filter(({ moderation }) => statuses.includes(moderation.status)).length

  // The counts cover all messages, not just those that match the search or fit on the page.
  registerSection('forms', ({ query }) => ({
    ...getSearchResultsPage(messages.all(), query, ({ title }) => title),
    options: { prefilter: true },
    counts: {
      spam: countMessagesWithModerationStatus('spam'),
      pending: countMessagesWithModerationStatus(null),
      review: countMessagesWithModerationStatus('review'),
    },
    settings,
  }))
  registerAction<typeof settings>('forms-settings', (newSettings) => {
    // The first save makes the current user the owner, and later saves keep that owner. The value
    // comes last in the spread, so the request can't set another one.
    const owner_user_id = settings.owner_user_id ?? world.use(session).user.id
    settings = { ...settings, ...newSettings, owner_user_id }
    return {}
  })

  interface Label {
    id: number
    revision: number
    status: string
    reason: string
  }
  registerAction<Label>('forms-moderate', ({ id, revision, status = 'spam', reason = '' }) => {
    const message = messages.get(id)
    const { moderation } = message
    // With two people at revision 1, the first label raises it to 2 and the second is refused
    // instead of overwriting the first. `Number` also accepts a revision that arrives as text.
    if (Number(revision) !== moderation.revision)
      throw refuse(422, 'Someone else has labeled this message since you opened it.')
    // An empty reason keeps the earlier one. `human_label` repeats the status to record that a
    // person chose it.
    return {
      record: messages.change(id, {
        moderation: {
          status,
          reason: reason || moderation.reason,
          revision: moderation.revision + 1,
          human_label: status,
        },
      }),
    }
  })
  registerAction<Label>('forms-review', ({ id }) => {
    const { moderation } = messages.get(id)
    // A message that has a status isn't classified again. Otherwise the answer is `queued` right
    // away, and the client sees the result only when it reads the list after the job has run.
    if (moderation.status) return { state: 'reviewed' }
    world.job(4000, () =>
      messages.change(id, {
        moderation: { ...moderation, status: 'lead', reason: 'Asks for a roof in our area.' },
      }),
    )
    return { state: 'queued' }
  })
  registerAction<Label>('forms-lead', ({ id }) => {
    const { title, payload_json } = messages.get(id)
    const { name, email, message } = JSON.parse(payload_json) as Record<string, string>
    const { leads } = world.use(leadTracker)
    // Title and email address must both match, so another inquiry from the same person still
    // becomes a lead. A repeated request gets an answer rather than an error.
    if (leads.all().some((lead) => lead.title === title && lead.email === email))
      return { captured: false, message: 'This inquiry is already in the Lead Tracker.' }
    leads.add({ title, contact_name: name ?? '', email: email ?? '', requirement: message ?? '' })
    return { captured: true }
  })
  return messages
}

const createSampleVisitor = (name: string) => ({
  name,
  email: `${name.split(' ')[0]?.toLowerCase()}@mail.example`,
})

/**
 * Takes the first and fourth customer, so that some messages come from people the company already
 * knows.
 */
const [whitfield, , , hale] = CUSTOMERS

type Sample = [
  subject: string,
  from: { name: string; email: string },
  text: string,
  status: string | null,
]

/**
 * In a new world, these give the counts 3 for spam, 3 for pending and 1 for review.
 */
const MESSAGES: readonly Sample[] = [
  [
    'A tree on our roof',
    createSampleVisitor('Lena Brook'),
    'It has stopped raining in. Can you come today?',
    null,
  ],
  ['Shingles in the garden', hale, 'About twenty of them came down last night.', 'lead'],
  [
    'First page of every search',
    createSampleVisitor('Rex Boost'),
    'We’ll get your site to the top in 24 hours.',
    'spam',
  ],
  ['Insurance papers', whitfield, 'Do you write the report for the insurer?', 'legitimate'],
  ['Gutter torn off', createSampleVisitor('Sam Ortiz'), 'The one over the garage. No hurry.', null],
  ['A loan within minutes', createSampleVisitor('Fast Cash'), 'No questions asked.', 'spam'],
  [
    'Skylight leaks',
    createSampleVisitor('Ida Moss'),
    'Only when the wind comes from the sea.',
    'review',
  ],
  [
    'Do you work on Sundays?',
    createSampleVisitor('Paul Greer'),
    'The chapel has a hole above the organ.',
    null,
  ],
  ['Cheap backlinks', createSampleVisitor('Link Farm'), 'Ten thousand for fifty dollars.', 'spam'],
  [
    'Thank you',
    createSampleVisitor('Nora Field'),
    'The roof held. All the best from Quay Road.',
    'legitimate',
  ],
]
