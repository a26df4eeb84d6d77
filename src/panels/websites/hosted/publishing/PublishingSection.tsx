import { useState } from 'react'
import { UnsavedInputContext } from '../../../../kit/context/index.ts'
import { useSelectedPeriod } from '../../../../kit/data/index.ts'
import { Chip, Chips, Toolbar } from '../../../../kit/ui/index.ts'
import { isDayInPeriod, getWeekOrMonthPeriod } from '../../../../lib/period.ts'
import type { SiteContent } from '../editor/content.ts'
import { WebsiteContentList, NewRecordButton } from '../workspace/WebsiteContentList.tsx'
import type { SectionProps } from '../workspace/sections.ts'
import type { SiteRow } from '../workspace/siteRows.ts'
import { PublishingAutomationList } from './PublishingAutomationList.tsx'
import { GenerateButton, WebsiteDraftGenerator } from './WebsiteDraftGenerator.tsx'
import { PlannedPublicationCard } from './PlannedPublicationCard.tsx'
import { PublishingCalendar } from './PublishingCalendar.tsx'
import { useDraftGeneration } from './useDraftGeneration.ts'
import { useSelectedEntry } from './useSelectedEntry.ts'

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
  const selected = useSelectedEntry(openRecord)
  const generation = useDraftGeneration(site.id, kind)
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
  return (
    <>
      <Toolbar>
        <Chips role="group" aria-label="Publishing views" className="qv-site-views">
          {views.map(({ value, label }) => (
            <Chip
              key={value}
              label={label}
              pressed={value === view}
              onClick={() => selected.confirmAndClose(() => setView(value))}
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
      {selected.entry && (
        <UnsavedInputContext value={selected.unsavedInput}>
          <PlannedPublicationCard
            key={selected.entry.occurrence_id}
            entry={selected.entry}
            connection={connection}
            toast={toast}
            onClose={() => selected.confirmAndClose()}
            onMoved={selected.close}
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
          onOpen={selected.select}
        />
      )}
      {view === 'list' && (
        <WebsiteContentList {...props} section={section} getDateText={getDateText} />
      )}
      {view === 'automations' && <PublishingAutomationList {...props} kind={kind} />}
    </>
  )
}
