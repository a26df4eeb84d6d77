import { useState } from 'react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../../kit/context/index.ts'
import { useSelectedPeriod } from '../../../../kit/data/index.ts'
import { Chip, Chips, Toolbar } from '../../../../kit/ui/index.ts'
import { isDayInPeriod, getWeekOrMonthPeriod } from '../../../../lib/period.ts'
import { isContentKind, type SiteContent } from '../editor/content.ts'
import { WebsiteContentList, NewRecordButton } from '../workspace/WebsiteContentList.tsx'
import type { OpenRecord, SectionProps, SiteRow } from '../workspace/sections.ts'
import { PublishingAutomationList } from './PublishingAutomationList.tsx'
import type { PublishingEntry } from './calendar.ts'
import { GenerateButton, WebsiteDraftGenerator } from './WebsiteDraftGenerator.tsx'
import { PlannedPublicationCard } from './PlannedPublicationCard.tsx'
import { PublishingCalendar } from './PublishingCalendar.tsx'
import { useDraftGeneration } from './useDraftGeneration.ts'

interface PublishingProps extends SectionProps {
  section: 'blog' | 'events'
  getDateText: (row: SiteRow) => string
}

type View = 'calendar' | 'list' | 'automations'

/** The articles or events of a site as a calendar or a list, and their automations. */
export function PublishingSection({ section, getDateText, ...props }: PublishingProps) {
  const { site, connection, toast, openRecord } = props
  const kind = section === 'events' ? 'event' : 'blog'
  const [view, setView] = useState<View>('calendar')
  const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
  const [selectedEntry, setSelectedEntry] = useState<PublishingEntry | null>(null)
  const generation = useDraftGeneration(site.id, kind)
  /** Tracks unsaved input in the card of the selected publication, for example a new date. */
  const unsavedInput = useUnsavedInputTracker()
  const confirmLeave = (leave: () => void) =>
    unsavedInput.confirmLeave(leave, 'Discard unsaved changes?')
  /**
   * Switches from the calendar to the list, where a new record is always visible. The calendar only
   * shows one month.
   */
  const switchCalendarToList = () => setView((now) => (now === 'calendar' ? 'list' : now))
  const switchToListIfOutsideMonth = ({ starts_at, published_at }: SiteContent) => {
    const startOrPublishTime = (kind === 'event' ? starts_at : published_at) ?? ''
    if (!isDayInPeriod(month, startOrPublishTime.slice(0, 10))) switchCalendarToList()
  }
  const views: { value: View; label: string }[] = [
    { value: 'calendar', label: 'Calendar' },
    { value: 'list', label: section === 'events' ? 'All events' : 'All articles' },
    { value: 'automations', label: 'Automations' },
  ]
  const openPublishingEntry = (entry: PublishingEntry) => {
    const { occurrence_id: occurrenceId } = entry
    const isAlreadySelected = occurrenceId !== null && occurrenceId === selectedEntry?.occurrence_id
    // If the entry is already selected, its card stays open and keeps unsaved input.
    if (isAlreadySelected) showPublishingEntry(entry)
    else confirmLeave(() => showPublishingEntry(entry))
  }
  /**
   * Shows what exists of a calendar entry: its article or event once that is written, and the card
   * of a publication that is still planned or has failed.
   */
  const showPublishingEntry = (entry: PublishingEntry) => {
    const { occurrence_id: occurrenceId } = entry
    // Only publications that an automation has planned have an `occurrence_id` and a card. Copy the
    // entry, so that selecting it again also changes the state and scrolls its card into view.
    setSelectedEntry(occurrenceId === null ? null : { ...entry })
    const closeCard = () =>
      setSelectedEntry((now) => (now?.occurrence_id === occurrenceId ? null : now))
    const record = getRecordOfEntry(entry, closeCard)
    if (record) openRecord(record)
  }
  return (
    <>
      <Toolbar>
        <Chips role="group" aria-label="Publishing views" className="qv-site-views">
          {views.map(({ value, label }) => (
            <Chip
              key={value}
              label={label}
              pressed={value === view}
              onClick={() =>
                confirmLeave(() => {
                  setSelectedEntry(null)
                  setView(value)
                })
              }
            />
          ))}
        </Chips>
        {view !== 'automations' && (
          <Toolbar>
            <NewRecordButton
              section={section}
              openRecord={openRecord}
              onCreated={switchToListIfOutsideMonth}
            />
            <GenerateButton {...generation} />
          </Toolbar>
        )}
      </Toolbar>
      {view !== 'automations' && (
        <WebsiteDraftGenerator
          {...props}
          generation={generation}
          onDraftSaved={switchCalendarToList}
        />
      )}
      {selectedEntry && hasDetailsToShow(selectedEntry) && (
        <UnsavedInputContext value={unsavedInput}>
          <PlannedPublicationCard
            key={selectedEntry.occurrence_id}
            entry={selectedEntry}
            connection={connection}
            toast={toast}
            onClose={() => confirmLeave(() => setSelectedEntry(null))}
            onMoved={() => setSelectedEntry(null)}
          />
        </UnsavedInputContext>
      )}
      {view === 'calendar' && (
        <PublishingCalendar
          siteId={site.id}
          connection={connection}
          kind={kind}
          month={month}
          onMonthChange={setMonth}
          onOpen={openPublishingEntry}
        />
      )}
      {view === 'list' && (
        <WebsiteContentList {...props} section={section} getDateText={getDateText} />
      )}
      {view === 'automations' && <PublishingAutomationList {...props} kind={kind} />}
    </>
  )
}

/**
 * Returns whether to show the details of a calendar entry: its draft isn't written yet, its
 * publication is still planned, or it has failed.
 */
const hasDetailsToShow = ({ status, error_message, record_id }: PublishingEntry): boolean =>
  record_id === null || status === 'planned' || error_message !== ''

/**
 * Returns the article or event of a calendar entry, or null if it isn't written yet. `onApproved` is
 * called when the user has approved its publication.
 */
function getRecordOfEntry(entry: PublishingEntry, onApproved: () => void): OpenRecord | null {
  const { occurrence_id: occurrenceId, record_id: id, resource: section, status } = entry
  if (id === null || !isContentKind(section)) return null
  const needsApproval = occurrenceId !== null && status === 'awaiting_approval'
  return { section, id, ...(needsApproval && { approval: { occurrenceId, onApproved } }) }
}
