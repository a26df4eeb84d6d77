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
  withSent,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readImageGuidance, type ImageFormat } from '../../../publishing/index.ts'
import { formatScheduleTime } from '../times/times.ts'
import type { CalendarWorkflowDraft } from './workflowDraft.ts'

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

const readWorkflowFields = object({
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
})

const readWorkflow = withSent(readWorkflowFields)
/** Watches a calendar and imports its events to a website. */
export type CalendarWorkflow = Read<typeof readWorkflow>

/**
 * Returns the settings of a workflow exactly as the service sent them. They are sent back completely
 * when one of them changes.
 */
export const getUnparsedPolicy = ({ sent }: CalendarWorkflow) => toObjectOrEmpty(sent['policy'])

const readImportedEvent = object({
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
export type CalendarImportItem = Read<typeof readImportedEvent>

const readStatus = object({
  sources: list(readWorkflow),
  items: list(readImportedEvent),
  total: number,
  connections: list(object({ uuid: textId, provider: text, label: text, email_address: text })),
  timezones: list(text),
  image_guidance: readImageGuidance,
})

export type CalendarAutomationStatus = Awaited<ReturnType<typeof loadAutomationStatus>>

export const FILTERS = [
  { value: 'attention', label: 'Needs review or attention' },
  { value: 'pending', label: 'Pending events' },
  { value: 'all', label: 'All imported events' },
] as const

export type ImportedEventFilter = (typeof FILTERS)[number]['value']

const request = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: (status) => `Calendar automation failed (HTTP ${status}).`,
  unreachable:
    'The request timed out. Refresh the saved status before retrying; background work may still be running.',
  unreadable: 'Calendar automation returned an unreadable response. Refresh before retrying.',
  isSuccess: ({ success }) => success !== false,
})
const idempotentRequest = createIdempotentClient(request)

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
  filter: ImportedEventFilter,
  signal: AbortSignal,
) {
  const { sources, items, ...status } = await request(getAutomationApiPath(siteId), {
    query: { page, filter },
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
    signal,
    read: readStatus,
  })
  const lastPage = getPageCount(status.total)
  if (page > lastPage) return loadAutomationStatus(siteId, lastPage, filter, signal)
  return { ...status, page, workflows: sources, importedEvents: items }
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

export type ImportedEventAction =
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
  action: ImportedEventAction,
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

/** Saves a new or changed workflow. Unchanged settings are sent back as the service sent them. */
export function saveCalendarWorkflow(
  siteId: number | string,
  draft: CalendarWorkflowDraft,
  changed: Partial<CalendarWorkflowDraft>,
  saved: CalendarWorkflow | null,
) {
  const address = getAutomationApiPath(siteId)
  if (!saved) return idempotentRequest.create(address, { json: draft, timeoutMs: WRITE_TIMEOUT_MS })
  // The request contains the settings of the policy directly, like the draft. Replace those of the
  // draft with the saved ones, except for those that the user has changed.
  const json = { ...draft, ...getUnparsedPolicy(saved), ...changed, id: saved.id }
  return idempotentRequest.update(address, { json, timeoutMs: WRITE_TIMEOUT_MS })
}

export const formatWorkflowSchedule = ({
  run_time: time,
  timezone,
  horizon_days: days,
}: CalendarWorkflow) => `Daily at ${formatScheduleTime(time, timezone)} · ${days} days ahead`

/**
 * Returns whether the workflow has events that are pending or being processed, so that its status
 * will change soon.
 */
export const isWorkflowRunning = (workflow: CalendarWorkflow): boolean => {
  const { enabled, last_error: error, processing, run_queued: isQueued } = workflow
  return enabled && !error && (processing || isQueued || (workflow.pending_count ?? 0) > 0)
}
