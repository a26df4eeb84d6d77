/*
 * Shows one row per calendar source with two checkboxes, and saves the choices of all rows
 * together. The loaded sources are reduced to a record of flags by source key, which feeds the
 * form; the rows read their flags from the form and fall back to the loaded source. Saving loads
 * the sources again, lays the changed flags over them and sends the complete list. Refreshing the
 * list and saving run through separate runners, so the busy state of the refresh button doesn't
 * depend on the form.
 */
import { titleCaseKey } from '../../../lib/text.ts'
import { useActionRunner, useForm } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  FormFooter,
  HintText,
  List,
  ListOrStatus,
  Notice,
  Row,
} from '../../../kit/ui/index.ts'
import { loadCalendarSources, saveCalendarSources } from '../calendar.ts'
import type { CalendarSource } from '../calendarRecords.ts'
import { getCalendarColorStyle } from '../labels.ts'
import { DISCARD_QUESTION } from '../useCalendarScreens.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { useLoadWithForcedRefresh } from '../useLoadWithForcedRefresh.ts'
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'

type SourceChoices = Record<string, Pick<CalendarSource, 'visible' | 'conflicts'>>

/**
 * Keeps only the two flags that the user can edit, so names, providers and other details of a
 * source never become form values. If two sources had the same key, the later one would win.
 */
const getSourceChoices = (sources: readonly CalendarSource[]): SourceChoices =>
  Object.fromEntries(
    sources.map(({ source_key, visible, conflicts }) => [source_key, { visible, conflicts }]),
  )

/** Selects which calendars are shown, and which ones are checked for conflicts. */
export function CalendarSourceList({ calendar }: { calendar: CalendarState }) {
  const list = useLoadWithForcedRefresh(['calendar sources'], loadCalendarSources)
  const action = useActionRunner()
  // Both arrays are empty while there is no data, so the code below can map them without checks.
  // An empty `sources` therefore doesn't prove that loading has finished, which is why the count
  // further down is `list.data && sources.length`: it is 0 only for a loaded list without
  // calendars.
  const { sources = [], errors = [] } = list.data ?? {}
  const form = useForm(
    getSourceChoices(sources),
    async (choices, changed) => {
      // The request has to contain the settings of all calendars, not only of the changed ones.
      // Load the latest settings first, because they may have been changed elsewhere.
      const latest = await loadCalendarSources(false)
      // The changed flags are spread last, so they override the latest ones. Spreading `undefined`
      // adds nothing, so a calendar that the user didn't touch keeps its latest settings. The
      // latest list decides which calendars are sent: one that was added meanwhile is included,
      // and one that has disappeared is left out even if it was changed here.
      await saveCalendarSources(
        latest.sources.map((source) => ({ ...source, ...changed[source.source_key] })),
      )
      // Not awaited, so the save completes without waiting for this refresh. It has to come after
      // the save, or it could read the old selection.
      void calendar.refreshConnectedCalendars()
      return choices
    },
    { onSaved: calendar.showCalendar, question: DISCARD_QUESTION },
  )

  return (
    <form className="qv-cal-form" onSubmit={form.submit}>
      <CalendarScreenHeader calendar={calendar} title="Your calendars" />
      <HintText>
        Show controls this view. Check conflicts controls availability checks. New events use the
        destination set in Settings.
      </HintText>
      <div className="qv-cal-actions">
        <Button
          icon="add"
          size="small"
          onClick={() =>
            form.confirmDiscard(() => calendar.openSubscreen({ name: 'new-calendar' }))
          }
        >
          New calendar
        </Button>
        <Button
          icon="refresh"
          size="small"
          tone="quiet"
          busy={action.busy}
          onClick={() => void action.run('refresh', list.reloadFresh)}
        >
          Refresh list
        </Button>
      </div>
      {errors.length > 0 && (
        <Notice tone="warning">
          {errors.map(({ name, message }) => `${name}: ${message}`).join(' ')}
        </Notice>
      )}
      <ListOrStatus
        loadState={list}
        count={list.data && sources.length}
        empty={{ title: 'No calendars yet', text: 'Create one to start adding events.' }}
      >
        <List>
          {sources.map((source) => {
            const { source_key: key, name } = source
            // Each checkbox writes the whole pair, so both flags are needed here. With `visible`
            // true and `conflicts` false, ticking "Check conflicts" stores true for both; leaving
            // out `visible` would lose it from the entry.
            const { visible, conflicts } = form.values[key] ?? source
            return (
              <Row
                key={key}
                className="qv-cal-source"
                startContent={<i className="qv-cal-dot" style={getCalendarColorStyle(source)} />}
                title={name}
                note={`${getCalendarSourceLabel(source)}${source.available ? '' : ' · Currently unavailable'}`}
              >
                <CheckboxField
                  label="Show"
                  aria-label={`Show ${name}`}
                  value={visible}
                  onChange={(newValue) => form.change({ [key]: { visible: newValue, conflicts } })}
                />
                <CheckboxField
                  label="Check conflicts"
                  aria-label={`Check conflicts in ${name}`}
                  disabled={source.provider === 'local'}
                  value={conflicts}
                  onChange={(newValue) => form.change({ [key]: { visible, conflicts: newValue } })}
                />
              </Row>
            )
          })}
        </List>
        <FormFooter form={form} saveLabel="Save selections" />
      </ListOrStatus>
    </form>
  )
}

function getCalendarSourceLabel({ provider, calendar_type, scope }: CalendarSource): string {
  // `||` also skips empty strings: an empty `calendar_type` with the scope "work" gives the label
  // for "work".
  if (provider === 'qv') return titleCaseKey(calendar_type || scope || 'personal')
  // The rows of this provider also have their "Check conflicts" box disabled.
  if (provider === 'local') return 'Linked dates'
  if (provider === 'gmail') return 'Google'
  return 'Outlook'
}
