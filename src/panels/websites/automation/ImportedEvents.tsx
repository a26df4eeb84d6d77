import { EmptyState, Pagination, PlainList, Section, SelectField } from '../../../kit/ui/index.ts'
import {
  FILTERS,
  getPageCount,
  type CalendarAutomationStatus,
  type CalendarImportItem,
  type ImportedEventFilter,
} from './automation.ts'
import { ImportedEventCard } from './ImportedEventCard.tsx'
import type { RecordActions } from './useRecordActions.ts'

interface ImportedEventsProps {
  siteId: number | string
  status: CalendarAutomationStatus
  filter: ImportedEventFilter
  /** The list expands whenever this increases. */
  openSignal: number
  isPageLoading: boolean
  recordActions: RecordActions
  onFilter: (filter: ImportedEventFilter) => void
  onPage: (page: number) => void
}

/** Events that were imported from calendars, including those that need the user's attention. */
export function ImportedEvents(props: ImportedEventsProps) {
  const { siteId, status, filter, openSignal, isPageLoading, recordActions } = props
  const { importedEvents, total, page, workflows } = status
  const pageCount = getPageCount(total)
  const getEventTimeZone = ({ source_id: id }: CalendarImportItem) =>
    workflows.find((workflow) => String(workflow.id) === String(id))?.timezone ?? 'UTC'
  return (
    <Section title={`Imported events (${total})`} openSignal={openSignal} hidesTitleFromAssistant>
      <SelectField label="Show" options={FILTERS} value={filter} onChange={props.onFilter} />
      {importedEvents.length === 0 && <EmptyState icon="calendar" title="No events to show." />}
      <PlainList className="qv-automation-items" aria-busy={isPageLoading}>
        {importedEvents.map((importedEvent) => (
          <ImportedEventCard
            key={importedEvent.id}
            siteId={siteId}
            importedEvent={importedEvent}
            zone={getEventTimeZone(importedEvent)}
            staysListed={filter === 'all'}
            recordActions={recordActions}
          />
        ))}
      </PlainList>
      <Pagination
        label="Imported events"
        page={page}
        pages={pageCount}
        summary={`${total} matches · Page ${page} of ${pageCount}`}
        buttonTexts={['Previous', 'Next']}
        disabled={isPageLoading}
        onChange={props.onPage}
      />
    </Section>
  )
}
