import { deviceTimeZone } from '../../../lib/time.ts'
import { defaultImageOptions, readImageOptions } from '../../../publishing/index.ts'
import { getUnparsedPolicy, type CalendarWorkflow } from './automation.ts'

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
  const { policy, label, source_kind, connection_uuid, calendar_id, timezone } = workflow
  const { approval_mode, copy_mode, image_mode, image_file_id, cancellation_policy } = policy
  return {
    ...newCalendarWorkflowDraft(),
    // The parsed `policy` doesn't contain the image options.
    ...readImageOptions(getUnparsedPolicy(workflow)),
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
