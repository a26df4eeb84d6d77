/*
 * Simulates workflows that import calendar events to a website. A workflow owns its items through
 * source_id; an import adds an item, which is published at once or waits for approval, depending
 * on the policy. Publishing goes through addEvent of events.ts, so the event also appears in the
 * website's own event list. Imports and retries finish in delayed jobs, so the workflow or item
 * first shows an intermediate state that the job later resolves.
 */
import type {
  ImportedEventAction,
  WorkflowAction,
} from '../../../src/panels/websites/automation/automation.ts'
import type { CalendarWorkflowDraft } from '../../../src/panels/websites/automation/workflowDraft.ts'
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import integrations from '../integrations/integrations.ts'
import publishingImages from '../publishing/images.ts'
import siteEvents from './events.ts'
import wordpress from './wordpress.ts'

interface Workflow {
  id: number
  site_id: number
  label: string
  source_kind: string
  connection_uuid: string | null
  /**
   * The save endpoint turns an empty calendar or connection id into null.
   */
  calendar_id: string | null
  timezone: string
  run_time: string
  horizon_days: number
  enabled: boolean
  /**
   * True from the start of an import until its job ends.
   */
  processing: boolean
  last_checked_at: string
  /**
   * Holds the draft fields that have no column of their own. The code here reads approval_mode,
   * where 'auto' publishes without review, and cancelled_at, which must be set before a workflow
   * can be deleted.
   */
  policy: Record<string, unknown>
}

interface Item {
  id: number
  /**
   * The id of the workflow that imported this event.
   */
  source_id: number
  /**
   * An import creates items as 'review' or 'ready'. Publishing leads to 'published', cancelling or
   * dismissing to 'ignored', and a retry passes through 'queued'.
   */
  state: string
  event: {
    title: string
    start: string
    end: string
    all_day: boolean
    location: string
    description: string
    cancelled: boolean
  }
  /**
   * The id of the event that publishing created on the website.
   */
  wp_event_id: number | null
  image_file_id: number | null
  can_resend: boolean
  error: string
  operation_id: string
  /**
   * Sent out with the item and expected back with each action on it.
   */
  review_token: string
}

const WORKING_MS = 5000
const ATTENTION_STATUSES = ['review', 'missing', 'failed', 'uncertain']
const PENDING_STATUSES = ['queued', 'ready']
/**
 * Any other filter, or none, finds no entry here, and the list then shows items in every state.
 */
const STATUSES_BY_FILTER: Partial<Record<string, string[]>> = {
  attention: ATTENTION_STATUSES,
  pending: PENDING_STATUSES,
}
/** Title of the sample event that the first check of a calendar imports. */
const NEW_EVENT_TITLE = 'New on the calendar'

/** Endpoints for importing events from calendars to a website. */
export default function calendarAutomation(world: World) {
  const { getSite } = world.use(wordpress)
  const { addEvent } = world.use(siteEvents)
  const { mailboxes } = world.use(integrations)
  const workflows = world.table<Workflow>({ item: 'workflow' })
  const items = world.table<Item>({ item: 'event' })
  const [roofing] = world.use(blogSites).all()

  // Adds an item that starts at 18:00 and ends at 20:00 on the given day. The extra fields are
  // spread last and so replace the defaults, as with the error of the failed sample. Imports use
  // this too, not just the initial samples.
  const addSampleWorkflowEvent = (
    workflow: Workflow,
    title: string,
    daysFromNow: number,
    state: string,
    extraFields = {},
  ) =>
    items.add({
      source_id: workflow.id,
      state,
      event: {
        title,
        start: `${dateFromNow(daysFromNow)}T18:00:00`,
        end: `${dateFromNow(daysFromNow)}T20:00:00`,
        all_day: false,
        location: 'Brightwater workshop',
        description: 'Everyone is welcome. The coffee’s on.',
        cancelled: false,
      },
      wp_event_id: null,
      image_file_id: null,
      can_resend: false,
      error: '',
      operation_id: '',
      review_token: String(world.nextId()),
      ...extraFields,
    })

  if (roofing) {
    const workflow = workflows.add({
      site_id: roofing.id,
      label: 'Workshop calendar',
      source_kind: 'feed',
      connection_uuid: null,
      calendar_id: null,
      timezone: 'America/New_York',
      run_time: '06:00',
      horizon_days: 90,
      enabled: true,
      processing: false,
      last_checked_at: `${dateFromNow(0)}T10:00:00`,
      policy: { approval_mode: 'review', copy_mode: 'original', image_mode: 'none' },
    })
    addSampleWorkflowEvent(workflow, 'Slate for beginners', 16, 'review')
    addSampleWorkflowEvent(workflow, 'Ladder safety', 30, 'review')
    addSampleWorkflowEvent(workflow, 'Roof walk', 44, 'failed', {
      error: 'The website didn’t respond.',
      operation_id: 'op-8812',
    })
    addSampleWorkflowEvent(workflow, 'Open workshop', 23, 'published', { wp_event_id: 4 })
  }

  const PATH = '/api/website-manager/wordpress/sites/:id/calendar-automation'
  const getImportedEvents = (workflow: Workflow) =>
    items.all().filter((item) => item.source_id === workflow.id)
  // Marks the workflow as processing right away and does the import in a job. At most one event is
  // ever added per workflow while that event exists, because its title serves as the check for
  // duplicates.
  const simulateEventImport = (workflow: Workflow) => {
    workflows.change(workflow.id, { processing: true })
    world.job(WORKING_MS, () => {
      const isAuto = workflow.policy['approval_mode'] === 'auto'
      // Checked inside the job, not when it is started: if two imports overlap, the second one
      // sees the item that the first has added.
      if (!getImportedEvents(workflow).some(({ event }) => event.title === NEW_EVENT_TITLE)) {
        const item = addSampleWorkflowEvent(
          workflow,
          NEW_EVENT_TITLE,
          60,
          isAuto ? 'ready' : 'review',
        )
        // The function is declared further down, which works because imports start only from
        // endpoints, after this setup has run. The item is 'ready' just until this call makes it
        // 'published'.
        if (isAuto) publishImportedEvent(workflow, item)
      }
      // Runs even if nothing was imported, so that the workflow doesn't stay in processing.
      workflows.change(workflow.id, {
        processing: false,
        last_checked_at: new Date().toISOString(),
      })
    })
  }
  // Creates the event on the website and links the item to it. The calendar's "T18:00:00" becomes
  // " 18:00:00", the form in which events.ts writes its own times; its list sorts and splits
  // events by comparing that text. An earlier error is cleared.
  const publishImportedEvent = ({ site_id: site }: Workflow, { id, event }: Item) => {
    const { title, description, location: venue, start, end } = event
    const newEvent = addEvent(site, {
      title,
      description,
      venue,
      start: start.replace('T', ' '),
      end: end.replace('T', ' '),
    })
    items.change(id, { state: 'published', wp_event_id: newEvent.id, error: '', can_resend: false })
  }

  world.on(`GET ${PATH}`, ({ params, query }) => {
    const { id, site_name: name } = getSite(params.id)
    const siteWorkflows = workflows.all().filter(({ site_id }) => site_id === id)
    const selectedStates = STATUSES_BY_FILTER[query.get('filter') ?? '']
    const matches = siteWorkflows
      .flatMap(getImportedEvents)
      .filter(({ state }) => !selectedStates || selectedStates.includes(state))
    const { rows, pagination } = paginate(matches, query, 20)
    // The filter and the page affect only items and total. The counts of each workflow cover all
    // its items: the sample workflow starts with two in review, one failed and one published, and
    // a pending_count of 0. The casts are sound because getImportedEvents reads only the id, which
    // stays when site_id is removed.
    return {
      success: true,
      sources: siteWorkflows.map(({ site_id: _site, ...workflow }) => ({
        ...workflow,
        run_queued: false,
        pending_count: getImportedEvents(workflow as Workflow).filter(({ state }) =>
          PENDING_STATUSES.includes(state),
        ).length,
        counts: Object.fromEntries(
          [...new Set(getImportedEvents(workflow as Workflow).map(({ state }) => state))].map(
            (state) => [
              state,
              getImportedEvents(workflow as Workflow).filter((item) => item.state === state).length,
            ],
          ),
        ),
        last_error: '',
        published_updates_pending: 0,
      })),
      items: rows,
      total: pagination.total,
      connections: mailboxes.all().map(({ uuid, provider, label, email_address }) => ({
        uuid,
        provider,
        label,
        email_address,
      })),
      timezones: [],
      image_guidance: world.use(publishingImages).getImageGuidance(name),
    }
  })
  world.on(`POST ${PATH}/calendars`, ({ params, json }) => {
    getSite(params.id, 'work')
    const account = mailboxes
      .all()
      .find(({ uuid }) => uuid === json<{ connection_uuid: string }>().connection_uuid)
    // A missing account and an account with a calendar error are refused differently; the second
    // passes on the account's own error text.
    if (!account) throw refuse(404, 'This account is no longer connected.')
    if (account.calendar_error) throw refuse(502, account.calendar_error)
    return { success: true, calendars: account.calendars.map(({ id, name }) => ({ id, name })) }
  })
  world.on(`POST ${PATH}`, ({ params, json }) => {
    const site = getSite(params.id, 'work')
    const {
      id,
      label = '',
      source_kind = '',
      connection_uuid,
      calendar_id,
      ...draft
    } = json<CalendarWorkflowDraft & { id: number }>()
    // Whatever isn't named here ends up in the policy. The link and the confirmation are taken out
    // because they are needed only for the checks below and are not stored.
    const {
      timezone = 'UTC',
      run_time = '06:00',
      horizon_days,
      feed_url,
      confirmed,
      ...policy
    } = draft
    if (!label.trim()) throw refuse(422, 'Enter a workflow name.')
    if (!confirmed) throw refuse(422, 'Confirm how events are published.')
    // Only a new feed workflow must bring a link; an edit, recognized by its id, can leave it out.
    if (source_kind === 'feed' && !id && !feed_url) throw refuse(422, 'Enter the calendar’s link.')
    const values = {
      label,
      source_kind,
      connection_uuid: connection_uuid || null,
      calendar_id: calendar_id || null,
      timezone,
      run_time,
      horizon_days: horizon_days ?? 90,
      policy,
    }
    // An edit writes the values and starts no import, and it leaves enabled, processing and the
    // last check alone. A new workflow begins enabled and imports immediately.
    if (id) workflows.change(id, values)
    else
      simulateEventImport(
        workflows.add({
          ...values,
          site_id: site.id,
          enabled: true,
          processing: false,
          last_checked_at: '',
        }),
      )
  })
  world.on(`POST ${PATH}/:workflow/action`, ({ params, json }) => {
    getSite(params.id, 'work')
    const workflow = workflows.get(params.workflow)
    const { policy } = workflow
    const { action } = json<{ action: WorkflowAction }>()
    switch (action) {
      case 'pause':
        workflows.change(workflow.id, { enabled: false })
        break
      case 'resume':
        // Clearing cancelled_at means that the workflow must be cancelled again before it can be
        // deleted. The spread keeps the other policy fields.
        workflows.change(workflow.id, { enabled: true, policy: { ...policy, cancelled_at: null } })
        break
      case 'cancel':
        // Unlike a pause, this records the time in the policy, which is what allows a later
        // delete.
        workflows.change(workflow.id, {
          enabled: false,
          policy: { ...policy, cancelled_at: new Date().toISOString() },
        })
        break
      case 'delete':
        if (!policy['cancelled_at']) throw refuse(409, 'Cancel this workflow first.')
        // The items go first, so none is left pointing to a removed workflow. The loop runs over a
        // filtered copy, so removing items doesn't disturb it.
        for (const item of getImportedEvents(workflow)) items.remove(item.id)
        workflows.remove(workflow.id)
        break
      case 'populate':
        simulateEventImport(workflow)
    }
  })
  world.on(`POST ${PATH}/:workflow/items/:item`, ({ params, json }) => {
    getSite(params.id, 'work')
    const item = items.get(params.item)
    const { action, review_token: token } = json<{
      action: ImportedEventAction
      review_token: string
    }>()
    // Checked before any action, so a mismatch changes nothing.
    if (token !== item.review_token)
      throw refuse(422, 'This event has changed since you opened it. Open it again.')
    if (action === 'approve' || action === 'resend')
      publishImportedEvent(workflows.get(item.source_id), item)
    else if (action === 'cancel' || action === 'dismiss')
      items.change(item.id, { state: 'ignored' })
    else if (action === 'retry') {
      items.change(item.id, { state: 'queued', error: '' })
      world.job(WORKING_MS, () => {
        // The item may have changed during the delay. If it was dismissed, published or removed in
        // the meantime, the job does nothing; two quick retries therefore publish it once.
        if (items.find(item.id)?.state === 'queued')
          publishImportedEvent(workflows.get(item.source_id), item)
      })
    }
  })
}
