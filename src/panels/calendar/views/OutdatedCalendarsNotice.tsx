import { Button, Notice } from '../../../kit/ui/index.ts'
import type { CalendarCoverage } from '../calendar.ts'
import type { ViewProps } from './CalendarScreen.tsx'

export const getOutdatedCalendars = (coverage: readonly CalendarCoverage[]) =>
  coverage.filter(({ complete, stale }) => !complete || stale)

/**
 * Lists calendars that aren't up to date. Once dismissed, the notice stays hidden until the state
 * of one of these calendars changes.
 */
export function OutdatedCalendarsNotice({ calendar }: ViewProps) {
  const { coverage, dismissedNotice, isPollingForUpdate, action } = calendar
  const problems = getOutdatedCalendars(coverage)
  const signature = JSON.stringify(
    problems.map((it) => [it.source_key, it.complete, it.stale, it.synced_at, it.message]),
  )
  if (problems.length === 0 || signature === dismissedNotice) return null

  const getOutdatedCalendarMessage = ({ message, refresh_pending }: CalendarCoverage) => {
    if (message) return message
    return refresh_pending && isPollingForUpdate
      ? 'An update is running. This view will refresh automatically.'
      : 'Refresh to check this calendar. If it still fails, open Calendar freshness below for details.'
  }
  return (
    <Notice
      tone="warning"
      className="qv-cal-coverage"
      dismissLabel="Dismiss calendar update notice"
      onDismiss={() => calendar.setDismissedNotice(signature)}
    >
      <strong>Some calendars could not be updated</strong>
      <ul>
        {problems.map((it) => (
          <li key={it.source_key}>
            <b>{it.name}</b> — {getOutdatedCalendarMessage(it)}
            {it.reference &&
              ` Support reference: ${it.reference}${it.http_status ? ` · HTTP ${it.http_status}` : ''}`}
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
        <Button tone="quiet" size="small" onClick={() => calendar.go({ name: 'sources' })}>
          Calendars
        </Button>
      </div>
    </Notice>
  )
}
