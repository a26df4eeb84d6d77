import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { scrollOpenedElementIntoView } from '../../../kit/motion/index.ts'
import { Notice, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { checkCalendarConflicts } from '../calendar.ts'
import type { CalendarEventDraft, ConflictReport, DraftIdentity } from '../calendarRecords.ts'
import { getEventIdAndRevision } from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'

/**
 * Lets the user check whether the edited event overlaps with others. `report` is null until they
 * have done so, and again once they have changed the event.
 *
 * @param savedEvent The saved version of the event, or null for a new one.
 * @param values The current values of the form.
 */
export function useConflictCheck(
  savedEvent: CalendarEvent | null,
  values: CalendarEventDraft & Pick<DraftIdentity, 'request_key'>,
) {
  const { run, busy: isChecking, error } = useActionRunner()
  const currentValues = JSON.stringify(values)
  const [lastCheck, setLastCheck] = useState<{
    checkedValues: string
    report: ConflictReport
  } | null>(null)
  const report = lastCheck?.checkedValues === currentValues ? lastCheck.report : null
  const warning =
    report &&
    mayHaveConflicts(report) &&
    `${getConflictReportText(report)} ${getConflictingEventNames(report)}`
  // Only announce warnings, because screen readers already announce success notices.
  useAnnounceStateChange(report, warning)
  return {
    report,
    isChecking,
    error,
    checkForConflicts: () =>
      run('check', async () => {
        const newReport = await checkCalendarConflicts({
          ...getEventIdAndRevision(savedEvent),
          ...values,
        })
        setLastCheck({ checkedValues: currentValues, report: newReport })
      }),
  }
}

export const ConflictNotice = ({ report }: { report: ConflictReport }) => (
  <Notice ref={scrollOpenedElementIntoView} tone={mayHaveConflicts(report) ? 'warning' : 'success'}>
    {getConflictReportText(report)}
    {report.conflicts.map(({ summary, calendar }, index) => (
      <div key={index}>
        {summary} · {calendar}
      </div>
    ))}
  </Notice>
)

function getConflictReportText(report: ConflictReport): string {
  if (!mayHaveConflicts(report)) return 'No conflicts in the selected calendars.'
  return report.complete ? 'Overlapping events:' : 'Some calendars could not be checked.'
}

/** Returns whether there are conflicts, or some calendars couldn't be checked. */
const mayHaveConflicts = ({ complete, conflicts }: ConflictReport) =>
  !complete || conflicts.length > 0

const getConflictingEventNames = ({ conflicts }: ConflictReport) =>
  conflicts.map(({ summary }) => summary).join(', ')
