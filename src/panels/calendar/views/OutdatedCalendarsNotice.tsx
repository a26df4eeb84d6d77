import { Button, Notice } from '../../../kit/ui/index.ts'
import type { CalendarCoverage } from '../calendarRecords.ts'
import type { ViewProps } from './CalendarOverview.tsx'

export const getOutdatedCalendars = (coverage: readonly CalendarCoverage[]) =>
  coverage.filter(({ complete, stale }) => !complete || stale)

/**
 * Lists calendars that aren't up to date. Once dismissed, the notice stays hidden until the state
 * of one of these calendars changes.
 */
export function OutdatedCalendarsNotice({ calendar }: ViewProps) {
  const { coverage, dismissedNotice, isPollingForUpdate, action } = calendar
  const outdatedCalendars = getOutdatedCalendars(coverage)
  const signature = JSON.stringify(
    outdatedCalendars.map(({ source_key, complete, stale, synced_at, message }) => [
      source_key,
      complete,
      stale,
      synced_at,
      message,
    ]),
  )
  if (outdatedCalendars.length === 0 || signature === dismissedNotice) return null

  return (
    <Notice
      tone="warning"
      className="qv-cal-coverage"
      dismissLabel="Dismiss calendar update notice"
      onDismiss={() => calendar.setDismissedNotice(signature)}
    >
      <strong>Some calendars could not be updated</strong>
      <ul>
        {outdatedCalendars.map((outdated) => (
          <li key={outdated.source_key}>
            <b>{outdated.name}</b> — {getOutdatedCalendarMessage(outdated, isPollingForUpdate)}
            {formatSupportReference(outdated)}
          </li>
        ))}
      </ul>
      <div className="qv-cal-actions">
        <Button
          tone="quiet"
          size="small"
          busy={action.isBusy('refresh')}
          onClick={() => void calendar.refreshConnectedCalendars()}
        >
          Refresh calendars
        </Button>
        <Button
          tone="quiet"
          size="small"
          onClick={() => calendar.openSubscreen({ name: 'sources' })}
        >
          Calendars
        </Button>
      </div>
    </Notice>
  )
}

function getOutdatedCalendarMessage(
  { message, refresh_pending }: CalendarCoverage,
  isPollingForUpdate: boolean,
): string {
  if (message) return message
  return refresh_pending && isPollingForUpdate
    ? 'An update is running. This view will refresh automatically.'
    : 'Refresh to check this calendar. If it still fails, open Calendar freshness below for details.'
}

function formatSupportReference({ reference, http_status }: CalendarCoverage): string {
  if (!reference) return ''
  const status = http_status ? ` · HTTP ${http_status}` : ''
  return ` Support reference: ${reference}${status}`
}
