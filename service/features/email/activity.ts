/*
 * Answers the dashboard's questions about watched inboxes from two sources: a fixed list of sample
 * emails, and the newest finished review of the first two connected mailboxes. Which emails are
 * reviewed is kept in one set that lives as long as the feature. Reading and marking both build
 * their answer from that set, so a change shows up in the list and in the remaining count at once.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import dashboard from '../home/dashboard.ts'
import integrations from '../integrations/integrations.ts'
import { SAMPLE_EMAILS, type Email } from './emails.ts'
import emailTriage, { type Review } from './reviews.ts'

/** The dashboard's section about monitored inboxes. Users can mark its emails as reviewed. */
export default function emailActivity(world: World) {
  const { getMailboxReviews } = world.use(emailTriage)
  const [office, estimates] = world.use(integrations).mailboxes.all()
  // A missing mailbox becomes an empty array and disappears, so the code below also works with one
  // mailbox or none.
  const watched = [office, estimates].flatMap((box) => box ?? [])
  // Contains only ids that were found in ITEMS. That keeps the set no larger than the list, and
  // the number left to review can't become negative.
  const reviewed = new Set<unknown>()

  // Running reviews are left out, then the newest is taken. The order comes from comparing the
  // timestamps as text, so they need to share one format.
  const getEmailDashboardSection = () => ({
    connections: watched.map(({ uuid, label, email_address }) => ({ uuid, label, email_address })),
    // Show only one email review, because all sample mailboxes have the same emails.
    runs: watched
      .flatMap(({ uuid }) => getMailboxReviews(uuid))
      .filter(({ job }) => job.state !== 'running')
      .toSorted((a, b) => b.created_at.localeCompare(a.created_at))
      .slice(0, 1)
      .map(toEmailReviewResponse),
    error: '',
  })
  const getEmailActivity = () => ({
    items: ITEMS.map((item) => ({ ...item, reviewed: reviewed.has(item.id) })),
    accounts: [
      {
        uuid: office?.uuid,
        watch_count: 3,
        state: 'current',
        message: 'Checked every 15 minutes.',
        last_checked_at: dateTimeFromNow(0, '07:05'),
      },
      // Sample of an inbox that hasn't been checked for a while.
      {
        uuid: estimates?.uuid,
        watch_count: 1,
        state: 'stale',
        message: 'The last check was more than a day ago.',
        last_checked_at: dateTimeFromNow(-2, '18:20'),
      },
    ],
    to_review: ITEMS.length - reviewed.size,
    review_available: true,
    monitoring_available: true,
    limited: false,
    error: null,
    refreshed_at: new Date().toISOString(),
  })
  world.on('GET /api/dashboard/email-activity', () => ({
    ...getEmailActivity(),
    email: getEmailDashboardSection(),
  }))
  world.on('PUT /api/dashboard/email-activity/review', ({ json }) => {
    const { id, reviewed: isReviewed } = json<{ id: unknown; reviewed: boolean }>()
    // Comparing as text lets both 2 and "2" find the same email. The set then stores the item's
    // own id, which is what the list looks up.
    const item = ITEMS.find((email) => String(email.id) === String(id))
    if (!item) throw refuse(404, 'This message no longer exists.')
    // Marking an email twice, or unmarking one that isn't marked, changes nothing.
    if (isReviewed) reviewed.add(item.id)
    else reviewed.delete(item.id)
    return getEmailActivity()
  })
  // The dashboard gets the same function that the endpoint above uses, so both show the same
  // review.
  world.use(dashboard).registerSection('email', getEmailDashboardSection)
}

/**
 * Also used as a sort key: as numbers, true minus false is 1, which moves the urgent email
 * forward.
 */
const isPriorityEmail = ({ category }: Email) => category === 'priority'

const toEmailReviewResponse = ({
  uuid,
  mailbox,
  created_at,
  scope,
  scope_label,
  items,
}: Review) => {
  const countEmailsInCategory = (countedCategory: string) =>
    items.filter(({ category }) => category === countedCategory).length
  // The summary counts the whole review, but the list stops at five and leaves out skipped emails.
  // With seven useful emails and no priority ones, the summary says 7 and the list has 5.
  return {
    uuid,
    connection_uuid: mailbox.uuid,
    checked_at_iso: created_at,
    is_search: scope === 'search',
    scope_label,
    summary: {
      fetched: items.length,
      unread: items.filter(({ is_unread }) => is_unread).length,
      matched_unread: null,
      priority: countEmailsInCategory('priority'),
      useful: countEmailsInCategory('useful'),
      has_more: false,
    },
    items: items
      .filter(({ category }) => category !== 'skipped')
      .slice(0, 5)
      .map(({ id, from_name: from, subject, category }) => ({ id, from, subject, category })),
  }
}

/**
 * Four sample emails, with the reason why each is important. Urgent emails come first, then all
 * others. In both groups, the oldest email is first.
 */
const ITEMS = SAMPLE_EMAILS.slice(0, 4)
  .toSorted(
    (a, b) =>
      Number(isPriorityEmail(b)) - Number(isPriorityEmail(a)) ||
      a.received_at.localeCompare(b.received_at),
  )
  .map((letter, index) => ({
    id: index + 1,
    from: letter.from_name,
    subject: letter.subject,
    excerpt: letter.summary,
    occurred_at: letter.received_at,
    reasons: [`Priority Watch: ${letter.priority_reason || 'people you know'}`],
    account_labels: [index === 2 ? 'Estimates' : 'Office'],
    urgent: isPriorityEmail(letter),
    source_url: index === 0 ? 'https://mail.google.com/mail/u/0/#inbox/1' : null,
  }))
