import { Button, HintText, Notice, SelectField } from '../../../kit/ui/index.ts'
import type { CalendarAutomationStatus } from './automation.ts'
import type { CalendarChoice } from './useCalendarChoice.ts'
import type { CalendarWorkflowDraft } from './workflowDraft.ts'

interface ConnectedCalendarFieldsProps {
  /** The user's connected accounts of all providers. */
  connections: CalendarAutomationStatus['connections']
  values: CalendarWorkflowDraft
  calendarChoice: CalendarChoice
  disabled: boolean
  change: (changes: Partial<CalendarWorkflowDraft>) => void
}

/** Fields for choosing a connected account and one of its calendars. */
export function ConnectedCalendarFields(props: ConnectedCalendarFieldsProps) {
  const { values, disabled, change } = props
  const { connection_uuid: account, calendar_id: calendar, source_kind: source } = values
  const connections = props.connections.filter(({ provider }) => provider === source)
  const { calendars: calendarLoad, isMissing } = props.calendarChoice
  const { data: calendars = [], error, refreshing } = calendarLoad
  const missingLabel = refreshing
    ? 'Loading saved calendar…'
    : error
      ? 'Could not load saved calendar'
      : 'Saved calendar unavailable — choose another'
  return (
    <>
      <SelectField
        label="Connected account"
        options={[
          { value: '', label: 'Choose an account' },
          ...connections.map(({ uuid, label, email_address: address }) => ({
            value: uuid,
            label: [label, address].filter(Boolean).join(' · '),
          })),
        ]}
        value={account}
        disabled={disabled}
        onChange={(connection_uuid) => change({ connection_uuid, calendar_id: '' })}
      />
      <SelectField
        label="Calendar to watch"
        options={[
          { value: '', label: refreshing ? 'Loading calendars…' : 'Choose a calendar' },
          ...(isMissing ? [{ value: calendar, label: missingLabel, disabled: true }] : []),
          ...calendars.map(({ id, name }) => ({ value: id, label: name || id })),
        ]}
        value={calendar}
        disabled={disabled || refreshing || !account || calendars.length === 0}
        onChange={(calendar_id) => change({ calendar_id })}
      />
      <div className="qv-field-wide">
        {connections.length === 0 && (
          <HintText>
            Connect this provider in My Profile → Communications → Email &amp; Calendar Accounts,
            then refresh this panel.
          </HintText>
        )}
        {error && (
          <Notice tone="error" onRetry={() => void calendarLoad.reload()}>
            {error}
          </Notice>
        )}
        {isMissing && !refreshing && !error && calendarLoad.data && (
          <HintText>
            The saved calendar is no longer available. Choose another or reconnect the account.
          </HintText>
        )}
        {account && !refreshing && !error && (
          <Button tone="quiet" size="small" onClick={() => void calendarLoad.reload()}>
            Reload calendars
          </Button>
        )}
      </div>
    </>
  )
}
