/*
 * Plays through the cleanup of a mail folder: a timed scan produces groups, the user selects some
 * of them and approves the batch, and a timed move reduces the groups. A finished move can be
 * restored in the same way. The table holds the state of each cleanup, and a separate map holds
 * its current timer. Timers and user requests can both change a cleanup, so a finishing timer
 * first compares the status, and a changing request has to carry a token with the current
 * revision.
 */
import type { Job } from '../../world/job.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import { MAIL_FOLDERS, OLD_MAIL } from './emails.ts'
import emailManagement from './mailbox.ts'
import emailTriage from './reviews.ts'

interface Cleanup {
  id: number
  /**
   * The mailbox's uuid. The label is looked up for each response.
   */
  inbox: string
  folder: string
  /**
   * The usual path is scanning, review, approval, moving, completed. Restoring also ends in
   * completed, and editing leads from approval back to review.
   */
  status:
    | 'scanning'
    | 'review'
    | 'approval'
    | 'moving'
    | 'restoring'
    | 'paused'
    | 'cancelled'
    | 'completed'
  /**
   * Revision of the cleanup, incremented with each step. A request for an earlier revision is
   * rejected.
   */
  revision: number
  unread_only: boolean
  /**
   * Zero means no age limit. The response then has no "before" time.
   */
  older_than_days: number
  suggest_categories: boolean
  example_subject: string
  groups: Group[]
  /**
   * Filled when the user prepares a selection. It has to stay until the move has finished, because
   * the final counts are calculated from it.
   */
  batch: Batch | null
  /** The status that a paused cleanup continues with. Null if it isn't paused. */
  paused: 'scanning' | 'moving' | 'restoring' | null
  /**
   * Emails that can still be restored. Restoring transfers this number to the field below and sets
   * it to zero.
   */
  moved: number
  restored: number
}

interface Group {
  /**
   * Identifies the group in selections and batch counts. It's the sender's address, "unknown"
   * without an address, or the category if categories are suggested.
   */
  key: string
  label: string
  sender: string
  category: string
  count: number
}

interface Batch {
  action: string
  destination_label: string
  /** Number of emails to move, by group. */
  counts: Record<string, number>
}

interface Selection {
  group: string
  action: string
  /**
   * Only read for the action "move". Other actions use the folder from the inbox settings.
   */
  destination: string
  destination_name?: string
}

const SCAN_MS = 8000
const MOVE_MS = 6000
const GROUPS_PER_PAGE = 4
const ITEMS_PER_PAGE = 20

/**
 * Endpoints for moving old emails out of a folder. Users choose and approve which emails are moved,
 * and can restore them.
 */
export default function emailCleanup(world: World) {
  const { getMailbox } = world.use(integrations)
  const { getSettings } = world.use(emailManagement)
  const triage = world.use(emailTriage)
  // The latest timer of each cleanup, by cleanup id. It's needed to cancel a step and to show the
  // progress of a scan.
  const jobs = new Map<number, Job>()
  const runs = world.table<Cleanup>({
    item: 'cleanup',
    revision: true,
    blank: { status: 'scanning', groups: [], batch: null, paused: null, moved: 0, restored: 0 },
    sort: (a, b) => b.id - a.id,
  })

  /**
   * Starts a step of the mailbox cleanup that takes several seconds. Afterwards, the cleanup
   * continues automatically.
   */
  const startCleanupJob = (id: number, status: 'scanning' | 'moving' | 'restoring') => {
    // Without this, an earlier timer could still fire and finish the new step too soon.
    jobs.get(id)?.cancel()
    // The status has to match the one passed to the timer, or else the step is ignored when it
    // finishes.
    runs.change(id, { status, paused: null })
    jobs.set(
      id,
      world.job(status === 'scanning' ? SCAN_MS : MOVE_MS, () => finishCleanupStep(id, status)),
    )
  }
  function finishCleanupStep(id: number, status: 'scanning' | 'moving' | 'restoring') {
    const run = runs.get(id)
    // The cleanup may have been paused, cancelled or moved on in the meantime. Its state then
    // stays as it is.
    if (run.status !== status) return
    if (status === 'scanning') runs.change(id, { status: 'review', groups: getEmailGroups(run) })
    if (status === 'restoring')
      runs.change(id, { status: 'completed', restored: run.moved, moved: 0 })
    if (status !== 'moving' || !run.batch) return
    // Example: If 410 of 412 emails in a group are moved, the moved total grows by 410 and the
    // group stays with 2. Groups that reach zero are removed, and groups outside the batch keep
    // their count.
    const { counts } = run.batch
    runs.change(id, {
      status: 'completed',
      batch: null,
      moved: run.moved + sumCounts(counts),
      groups: run.groups
        .map((group) => ({ ...group, count: group.count - (counts[group.key] ?? 0) }))
        .filter(({ count }) => count > 0),
    })
  }

  // Pages start at zero. With the six sender groups of the sample mail, page 0 has four groups and
  // announces more, and page 1 has the remaining two.
  const getCleanupDetails = (id: unknown, page = 0) => {
    const run = runs.get(id)
    const first = page * GROUPS_PER_PAGE
    const groups = run.groups.slice(first, first + GROUPS_PER_PAGE).map((group) => ({
      ...group,
      samples: createSampleEmailSubjects(group, 2).map((subject) => ({
        subject,
        reason: group.category,
      })),
    }))
    return {
      run: toCleanupResponse(run),
      groups,
      more: run.groups.length > first + GROUPS_PER_PAGE,
      issues: [],
    }
  }
  const toCleanupResponse = (run: Cleanup) => {
    const total = OLD_MAIL.reduce((sum, [, , count]) => sum + count, 0)
    // Only a running scan shows partial progress. With 829 old emails in total, a progress of 0.5
    // gives 415 scanned after rounding. Each other status shows the full total.
    const share = run.status === 'scanning' ? (jobs.get(run.id)?.progress ?? 0) : 1
    // The batch outlives the approval, so its details are only included while the user has to
    // decide. During the move, the same sum appears as the planned count instead.
    return {
      id: run.id,
      status: run.status,
      review_token: getReviewToken(run),
      folder_label: run.folder,
      inbox: getMailbox(run.inbox).label,
      scope: {
        unread_only: run.unread_only,
        ...(run.older_than_days && {
          before: Math.floor(Date.now() / 1000) - run.older_than_days * 86_400,
        }),
      },
      scanned: Math.round(share * total),
      suggest_categories: run.suggest_categories,
      reviewed: run.suggest_categories ? Math.round(share * total) : 0,
      example_subject: run.example_subject,
      truncated: false,
      scan_limit: 20_000,
      error: '',
      ...(run.batch &&
        run.status === 'approval' && {
          approval: {
            action: run.batch.action,
            count: sumCounts(run.batch.counts),
            destination_label: run.batch.destination_label,
          },
        }),
      counts: {
        moved: run.moved,
        restored: run.restored,
        planned: run.status === 'moving' ? sumCounts(run.batch?.counts ?? {}) : 0,
        restore_pending: run.status === 'restoring' ? run.moved : 0,
      },
      recoverable: run.status === 'completed' ? run.moved : 0,
    }
  }
  const getUnchangedCleanupOrThrow = (id: string, reviewToken: unknown) => {
    const run = runs.get(id)
    // A token such as "cleanup-3-5" is valid for revision 5 only. After another step, the same
    // token leads to a 409, and so does a missing one.
    if (reviewToken !== getReviewToken(run))
      throw refuse(409, 'This cleanup has changed since you opened it. Check it again.')
    return run
  }

  world.on('GET /api/email-management/inbox/:uuid/cleanup', ({ params }) => ({
    runs: runs
      .all()
      .filter(({ inbox }) => inbox === params.uuid)
      .map(({ id, folder, status }) => ({ id, folder_label: folder, status })),
  }))
  world.on('GET /api/email-management/inbox/:uuid/cleanup/examples', ({ params, query }) => {
    getMailbox(params.uuid)
    // Only the first review offers examples. Without a review, the list is empty.
    const [review] = triage.getMailboxReviews(params.uuid)
    return {
      examples: (review?.items ?? [])
        .filter(({ from_name, subject }) => matchesSearch(query, from_name, subject))
        .slice(0, 10)
        .map(({ id, from_name, subject }) => ({
          item_id: id,
          run_uuid: review?.uuid,
          from_name,
          subject,
        })),
    }
  })
  world.on('POST /api/email-management/inbox/:uuid/cleanup', ({ params, json }) => {
    const input = json<Cleanup & { example: { run_uuid: string; item_id: number } }>()
    const { folder = '', example } = input
    // The full path has to match: "Requests/Answered" is accepted, but "Answered" alone isn't.
    if (!MAIL_FOLDERS.some(({ value }) => value === folder))
      throw refuse(422, 'Choose a folder of this inbox.')
    const { id } = runs.add({
      inbox: getMailbox(params.uuid).uuid,
      folder,
      unread_only: input.unread_only === true,
      older_than_days: input.older_than_days ?? 0,
      suggest_categories: input.suggest_categories === true,
      example_subject: example
        ? triage.getReviewItem(example.run_uuid, example.item_id).subject
        : '',
    })
    // The response below therefore already has the status "scanning". Its groups are still empty
    // and appear when the timer finishes.
    startCleanupJob(id, 'scanning')
    return getCleanupDetails(id)
  })
  // Without a page in the query, Number(null) gives 0, which is the first page.
  world.on('GET /api/email-management/cleanup/:id', ({ params, query }) =>
    getCleanupDetails(params.id, Number(query.get('page'))),
  )
  world.on('GET /api/email-management/cleanup/:id/items', ({ params, query }) => {
    const run = runs.get(params.id)
    const group = run.groups.find(({ key }) => key === query.get('group'))
    if (!group) throw refuse(404, 'This group no longer exists.')
    const first = Number(query.get('page')) * ITEMS_PER_PAGE
    // An item's id contains the index of its group and its position, counted from 1. The first
    // email on page 2 of the second group gets 1 * 10,000 + 40 + 0 + 1 = 10041. This only works
    // for groups with fewer than 10,000 emails.
    return {
      review_token: getReviewToken(run),
      more: group.count > first + ITEMS_PER_PAGE,
      items: createSampleEmailSubjects(group, group.count)
        .slice(first, first + ITEMS_PER_PAGE)
        .map((subject, index) => ({
          id: run.groups.indexOf(group) * 10_000 + first + index + 1,
          subject,
          from: group.sender,
          reason: group.category,
        })),
    }
  })

  world.on('POST /api/email-management/cleanup/:id/prepare', ({ params, json }) => {
    const {
      review_token,
      selections,
      excluded = [],
      action = 'move',
    } = json<{
      review_token: string
      selections: Selection[]
      excluded: number[]
      action: string
    }>()
    // The token also protects the excluded ids. They contain group indexes, which would point to
    // other groups if the list had changed.
    const run = getUnchangedCleanupOrThrow(params.id, review_token)
    if (!selections?.length) throw refuse(422, 'Choose at least one group.')
    const { permissions, folders } = getSettings(run.inbox)
    // An action without a saved permission counts as off. One such action is enough to refuse the
    // whole selection.
    const off = selections.find((it) => (permissions[it.action] ?? 'off') === 'off')
    if (off) throw refuse(422, `First enable “${off.action}” for this inbox.`)
    // An action without a folder in the settings gives undefined here, which the next check
    // refuses.
    const places = selections.map((it) =>
      it.action === 'move' ? it.destination_name || it.destination : folders[it.action],
    )
    if (places.some((place) => !place)) throw refuse(422, 'Choose where these emails should go.')
    const counts = selections.map(({ group: key }): [string, number] => {
      const index = run.groups.findIndex((group) => group.key === key)
      // Dividing by 10,000 gets the group's index back from an item id. If 10001 and 10041 are
      // excluded, the second group's 236 emails become 234.
      const excludedCount = excluded.filter((id) => Math.floor(id / 10_000) === index).length
      return [key, (run.groups[index]?.count ?? 0) - excludedCount]
    })
    // A destination shared by several groups is named once. If a group is selected twice, its last
    // count is used.
    const batch = {
      action,
      destination_label: [...new Set(places)].join(', '),
      counts: Object.fromEntries(counts),
    }
    runs.change(run.id, { status: 'approval', batch })
    return getCleanupDetails(run.id)
  })
  world.on('POST /api/email-management/cleanup/:id/control', ({ params, json }) => {
    const { action, review_token, acknowledged } = json<Record<string, unknown>>()
    const { id, status, paused } = getUnchangedCleanupOrThrow(params.id, review_token)
    const isRunning = status === 'scanning' || status === 'moving' || status === 'restoring'
    if ((action === 'approve' || action === 'restore') && !acknowledged)
      throw refuse(422, 'Confirm it first.')
    // Starting the step changes the revision, so a second approval with the same token is refused.
    if (action === 'approve') startCleanupJob(id, 'moving')
    if (action === 'restore') startCleanupJob(id, 'restoring')
    // The interrupted step starts over with its full duration. If no step was interrupted, the
    // folder is scanned again.
    if (action === 'resume') startCleanupJob(id, paused ?? 'scanning')
    // The groups are kept, so the user can select again without a new scan.
    if (action === 'edit') runs.change(id, { status: 'review', batch: null })
    if (action === 'pause' || action === 'cancel') {
      // The timer has to stop first. The interrupted step is then remembered, so that a paused
      // cleanup can resume it.
      jobs.get(id)?.cancel()
      runs.change(id, {
        status: action === 'pause' ? 'paused' : 'cancelled',
        paused: isRunning ? status : null,
      })
    }
    return getCleanupDetails(id)
  })
  return runs
}

const getReviewToken = ({ id, revision }: Cleanup) => `cleanup-${id}-${revision}`

/**
 * Starting from zero makes an empty batch count as 0.
 */
const sumCounts = (counts: Record<string, number>) =>
  Object.values(counts).reduce((sum, count) => sum + count, 0)

function getEmailGroups({ suggest_categories, folder }: Cleanup): Group[] {
  // A sample of a folder in which the scan finds nothing. The cleanup still reaches the review,
  // with no groups.
  if (folder === 'Requests/Answered') return []
  if (!suggest_categories)
    return OLD_MAIL.map(([label, sender, count]) => ({
      key: sender || 'unknown',
      label,
      sender,
      category: '',
      count,
    }))
  const names = [...new Set(OLD_MAIL.map(([, , , category]) => category).filter(Boolean))]
  // Adds up all senders of a category: Newsletters has 412 + 120 = 532 emails, and Promotions has
  // 236 + 40 = 276. Mail without a category isn't in any of these groups.
  return names.map((category) => ({
    key: category,
    label: category,
    sender: '',
    category,
    count: OLD_MAIL.filter(([, , , of]) => of === category).reduce((sum, [, , n]) => sum + n, 0),
  }))
}

/**
 * Numbers count down from the group's size, so two samples of a group of 412 are no. 412 and no.
 * 411. A group smaller than the maximum gives one subject per email.
 */
const createSampleEmailSubjects = ({ label, count }: Group, max: number) =>
  Array.from(
    { length: Math.min(max, count) },
    (_, index) => `${label || 'A message'}, no. ${count - index}`,
  )
