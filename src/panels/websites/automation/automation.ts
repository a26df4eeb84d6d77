import { createHttpClient } from '../../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../../lib/rethrowVersionErrorAsConflict.ts'
import {
  anyId,
  readAnyValue,
  dictionary,
  toObjectOrEmpty,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  withDefault,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { deviceTimeZone } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import {
  defaultImageOptions,
  readImageGuidance,
  readImageOptions,
  type ImageFormat,
} from '../../../publishing/index.ts'

const readPolicy = object({
  approval_mode: oneOf('review', 'auto'),
  copy_mode: oneOf('original', 'polish'),
  image_mode: oneOf('none', 'library', 'generate_shared', 'generate_each'),
  /** ID of the image that is used for all events if `image_mode` is "library". */
  image_file_id: optional(id),
  /** Name of the selected brand kit when the workflow was saved. */
  image_brand: object({ name: text }),
  cancellation_policy: oneOf('review', 'unpublish'),
  calendar_name: text,
  cancelled_at: text,
  /**
   * Time at which a canceled workflow was dismissed, or empty. A dismissed workflow can't be
   * restarted.
   */
  dismissed_at: text,
})

const readWorkflow = object({
  id: idAsIs,
  label: text,
  source_kind: oneOf('gmail', 'outlook', 'feed'),
  connection_uuid: text,
  calendar_id: text,
  timezone: text,
  run_time: withDefault(text, '06:00'),
  horizon_days: number,
  enabled: flag,
  processing: flag,
  run_queued: flag,
  pending_count: optional(number),
  /** Number of the workflow's events in each state. */
  counts: dictionary(number),
  /** When the calendar was last checked for changes, in UTC. */
  last_checked_at: text,
  last_error: text,
  published_updates_pending: number,
  policy: readPolicy,
  /**
   * The workflow's settings exactly as the service sent them. They are sent back completely when
   * one of them changes.
   */
  stored: (value: unknown) => toObjectOrEmpty(value),
})

/** Watches a calendar and imports its events to a website. */
export type CalendarWorkflow = Read<typeof readWorkflow>

const readItem = object({
  id: anyId,
  source_id: anyId,
  state: text,
  event: object({
    title: text,
    start: text,
    end: text,
    all_day: flag,
    location: text,
    description: text,
    /** Whether the event was cancelled in the source calendar. */
    cancelled: flag,
  }),
  wp_event_id: optional(id),
  image_file_id: optional(id),
  /** Whether the saved event can be sent again, because only its image upload failed. */
  can_resend: flag,
  error: text,
  operation_id: text,
  review_token: readAnyValue,
})

/** An event that was imported from a calendar. */
export type CalendarImportItem = Read<typeof readItem>

const readStatus = object({
  sources: list((value) =>
    readWorkflow({ ...toObjectOrEmpty(value), stored: toObjectOrEmpty(value)['policy'] }),
  ),
  items: list(readItem),
  total: number,
  connections: list(object({ uuid: textId, provider: text, label: text, email_address: text })),
  timezones: list(text),
  image_guidance: readImageGuidance,
})

export type CalendarAutomationStatus = Read<typeof readStatus>

export const FILTERS = [
  { value: 'attention', label: 'Needs review or attention' },
  { value: 'pending', label: 'Pending events' },
  { value: 'all', label: 'All imported events' },
] as const

export type ItemFilter = (typeof FILTERS)[number]['value']

const request = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: (status) => `Calendar automation failed (HTTP ${status}).`,
  unreachable:
    'The request timed out. Refresh the saved status before retrying; background work may still be running.',
  unreadable: 'Calendar automation returned an unreadable response. Refresh before retrying.',
  isSuccess: ({ success }) => success !== false,
})
const once = createIdempotentClient(request)

const READ_TIMEOUT_MS = 30_000
const WRITE_TIMEOUT_MS = 240_000
const PAGE_SIZE = 20

const getAutomationApiPath = (siteId: number | string) =>
  path`/api/website-manager/wordpress/sites/${siteId}/calendar-automation`

export const getPageCount = (total: number) => Math.max(1, Math.ceil(total / PAGE_SIZE))

/**
 * Loads the workflows with one page of imported events. If that page no longer exists, loads the
 * last one.
 */
export async function loadAutomationStatus(
  siteId: number | string,
  page: number,
  filter: ItemFilter,
  signal: AbortSignal,
): Promise<CalendarAutomationStatus & { page: number }> {
  const status = await request(getAutomationApiPath(siteId), {
    query: { page, filter },
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
    signal,
    read: readStatus,
  })
  const last = getPageCount(status.total)
  return page > last ? loadAutomationStatus(siteId, last, filter, signal) : { ...status, page }
}

export type WorkflowAction =
  | 'pause'
  | 'resume'
  | 'populate'
  | 'cancel'
  | 'delete'
  | 'keep_published'

export const applyWorkflowAction = (
  siteId: number | string,
  workflowId: number | string,
  action: WorkflowAction,
) =>
  request(`${getAutomationApiPath(siteId)}${path`/${workflowId}/action`}`, {
    method: 'POST',
    json: { action },
    timeoutMs: WRITE_TIMEOUT_MS,
  })

export type ItemAction =
  | 'approve'
  | 'recheck'
  | 'resend'
  | 'align_timezone'
  | 'retry'
  | 'cancel'
  | 'dismiss'

export const applyImportedEventAction = (
  siteId: number | string,
  { id: itemId, source_id: source, review_token }: CalendarImportItem,
  action: ItemAction,
  image_format: ImageFormat,
) =>
  request(`${getAutomationApiPath(siteId)}${path`/${source}/items/${itemId}`}`, {
    method: 'POST',
    json: { action, review_token, ...(action === 'resend' && { image_format }) },
    timeoutMs: WRITE_TIMEOUT_MS,
  }).catch(rethrowVersionErrorAsConflict)

export async function loadCalendars(
  siteId: number | string,
  connection_uuid: string,
  signal: AbortSignal,
) {
  const { calendars } = await request(`${getAutomationApiPath(siteId)}/calendars`, {
    method: 'POST',
    json: { connection_uuid },
    timeoutMs: WRITE_TIMEOUT_MS,
    signal,
    read: object({ calendars: list(object({ id: textId, name: text })) }),
  })
  return calendars
}

/** Settings of a workflow that is being edited. */
export interface CalendarWorkflowDraft extends ReturnType<typeof defaultImageOptions> {
  label: string
  source_kind: CalendarWorkflow['source_kind']
  connection_uuid: string
  calendar_id: string
  /**
   * Link to the calendar feed. Empty at first, because the saved link is never displayed. Saving an
   * empty link keeps the saved one.
   */
  feed_url: string
  timezone: string
  run_time: string
  horizon_days: number | null
  approval_mode: 'review' | 'auto'
  copy_mode: 'original' | 'polish'
  image_mode: 'none' | 'library' | 'generate_shared' | 'generate_each'
  image_file_id: number | null
  cancellation_policy: 'review' | 'unpublish'
  /**
   * Whether the user has agreed to what the workflow does automatically. Changing any other setting
   * resets this.
   */
  confirmed: boolean
}

export const newCalendarWorkflowDraft = (): CalendarWorkflowDraft => ({
  ...defaultImageOptions(),
  label: 'Website events',
  source_kind: 'gmail',
  connection_uuid: '',
  calendar_id: '',
  feed_url: '',
  timezone: deviceTimeZone() || 'UTC',
  run_time: '06:00',
  horizon_days: 90,
  approval_mode: 'review',
  copy_mode: 'original',
  image_mode: 'none',
  image_file_id: null,
  cancellation_policy: 'review',
  confirmed: false,
})

export function getWorkflowDraft(workflow: CalendarWorkflow): CalendarWorkflowDraft {
  const { policy, stored, label, source_kind, connection_uuid, calendar_id, timezone } = workflow
  const { approval_mode, copy_mode, image_mode, image_file_id, cancellation_policy } = policy
  return {
    ...newCalendarWorkflowDraft(),
    ...readImageOptions(stored),
    label,
    source_kind,
    connection_uuid,
    calendar_id,
    timezone,
    run_time: workflow.run_time,
    horizon_days: workflow.horizon_days,
    approval_mode,
    copy_mode,
    image_mode,
    image_file_id,
    cancellation_policy,
  }
}

/** Saves a new or changed workflow. Unchanged settings are sent back as the service sent them. */
export function saveCalendarWorkflow(
  siteId: number | string,
  draft: CalendarWorkflowDraft,
  changed: Partial<CalendarWorkflowDraft>,
  saved: CalendarWorkflow | null,
) {
  const address = getAutomationApiPath(siteId)
  if (!saved) return once.create(address, { json: draft, timeoutMs: WRITE_TIMEOUT_MS })
  const json = { ...draft, ...saved.stored, ...changed, id: saved.id }
  return once.update(address, { json, timeoutMs: WRITE_TIMEOUT_MS })
}

/**
 * Returns whether the workflow has events that are pending or being processed, so that its status
 * will change soon.
 */
export const isWorkflowRunning = (workflow: CalendarWorkflow): boolean => {
  const { enabled, last_error: error, processing, run_queued: isQueued } = workflow
  return enabled && !error && (processing || isQueued || (workflow.pending_count ?? 0) > 0)
}

/**
 * Returns whether the edited workflow watches a different calendar than the saved one. Saving it
 * then stops pending imports from the old calendar.
 */
export function hasDifferentCalendar(
  draft: CalendarWorkflowDraft,
  saved: CalendarWorkflow,
): boolean {
  if (draft.source_kind !== saved.source_kind) return true
  return draft.source_kind === 'feed'
    ? draft.feed_url.trim() !== ''
    : draft.connection_uuid !== saved.connection_uuid || draft.calendar_id !== saved.calendar_id
}
