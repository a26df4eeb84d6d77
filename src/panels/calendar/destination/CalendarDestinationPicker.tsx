/*
 * Renders the form for choosing a calendar: it loads the available calendars with the saved
 * choice, and runs saving, refreshing and scheduling through one shared action runner. The outer
 * component decides whether the form stands alone or inside a collapsible section, while the inner
 * one holds the form's state. The key shown in the select is derived on each render from the
 * user's unsaved pick and the loaded data. A save sends back the loaded revision, then reloads the
 * data before it drops the pick.
 */
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  Notice,
  ActionError,
  Section,
  SelectField,
  Skeleton,
  TextField,
  Toolbar,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { useLoadWithForcedRefresh } from '../useLoadWithForcedRefresh.ts'
import {
  buildDestinationActions,
  loadCalendarChoices,
  getSchedulePromptForAssistant,
  type DestinationContext,
  type CalendarDestinationChoice,
} from './destinations.ts'
import '../calendar.css'

interface PickerProps {
  kind: DestinationContext['kind']
  /**
   * Becomes an empty string when omitted, which is how a destination context denotes the primary
   * calendar.
   */
  id?: string
  /** Name of the goal, plan or project whose calendar is chosen. */
  name?: string
  /**
   * Blocks the controls, including the retry after a load error. The first load still runs.
   */
  disabled?: boolean
  /** Sends the assistant a message that asks it to schedule the goal, plan or project. */
  onSchedule?: ((text: string) => unknown) | undefined
}

/** Lets the user choose their primary calendar, or the calendar for a goal, plan or project. */
export default function CalendarDestinationPicker(props: PickerProps) {
  const { kind, id = '' } = props
  const [isOpen, setOpen] = useState(false)
  // The key remounts the form when the kind or ID changes, for example from `goal 4` to `plan 4`,
  // so that an unsaved pick or typed name can't be saved for another record. `id` comes after the
  // spread so that its default replaces a missing value.
  const body = <CalendarDestinationForm key={`${kind} ${id}`} {...props} id={id} />
  if (kind === 'primary') return body
  return (
    <Section
      title="Calendar"
      icon="calendar"
      hidesTitleFromAssistant
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      {/* Remounted whenever the section is expanded, so that it shows the latest data. */}
      {isOpen && body}
    </Section>
  )
}

/**
 * Shares the select's value space with real source keys such as `qv:31`, so it must never equal
 * one of them.
 */
const NEW_CALENDAR = '__new'

function CalendarDestinationForm({
  kind,
  id,
  name = '',
  disabled = false,
  onSchedule,
}: PickerProps & { id: string }) {
  const context = { kind, id }
  const load = useLoadWithForcedRefresh(['calendar destinations', kind, id], (isFresh, signal) =>
    loadCalendarChoices(context, isFresh, signal),
  )
  const action = useActionRunner()
  // The initializer runs once per mount, because the actions hold the request IDs for retries.
  // Building them on every render would lose those IDs, and a retry could then create a second
  // calendar.
  const [destinationActions] = useState(buildDestinationActions)
  // Null means that the user hasn't picked anything since the last save. An empty string is a pick
  // of its own, the "Choose a calendar…" option, and doesn't fall back to the saved key.
  const [userSelectedKey, setUserSelectedKey] = useState<string | null>(null)
  // The name is read only on mount, so a later change of the prop doesn't overwrite what the user
  // typed.
  const [newName, setNewName] = useState(name ? `${name} Calendar` : 'My Calendar')
  const [successMessage, setSuccessMessage] = useState('')
  const { data } = load
  const savedKey = data?.selection?.source_key
  // Other kinds don't fall back to the primary calendar. Without a saved choice, their select
  // stays on the empty option and saving is blocked.
  const currentPrimaryKey = kind === 'primary' ? data?.primary?.source_key : undefined
  const selectedKey = userSelectedKey ?? savedKey ?? currentPrimaryKey ?? ''
  const isCreating = selectedKey === NEW_CALENDAR
  const isIdle = !disabled && !action.busy
  /**
   * Returns whether the button of an action is disabled. Only one action can run at a time, so the
   * buttons of all others are disabled. The button of the running action shows a spinner instead.
   */
  const isButtonDisabled = (actionName: string) =>
    disabled || (action.busy && !action.isBusy(actionName))

  const saveCalendarDestination = ({ selection, timezone }: CalendarDestinationChoice) =>
    action.run('save', async () => {
      setSuccessMessage('')
      // A choice that was never saved has no revision yet and is sent as 0.
      const revision = selection?.revision ?? 0
      try {
        if (isCreating)
          await destinationActions.createAndSelect(context, newName, timezone, revision)
        else await destinationActions.select(context, selectedKey, revision)
      } catch (failure) {
        // Creating takes two requests, so a failure may come after the calendar already exists,
        // and the message has to say so. Both branches throw, which skips the reload and the
        // success message below and keeps the user's pick for another try.
        if (!isCreating) throw failure
        throw replaceErrorMessage(
          failure,
          `${getErrorMessage(failure)} If a calendar was created, refresh the list to select it.`,
        )
      }
      // Reload before clearing the pick: otherwise the select would fall back to the previously
      // saved key until the new data arrives. After creating a calendar, clearing the pick also
      // moves the select from `__new` to the new calendar's key.
      await load.reload()
      setUserSelectedKey(null)
      setSuccessMessage(SUCCESS_MESSAGES[kind === 'primary' ? 'primary' : 'other'])
    })

  return (
    <div className="qv-calendar-destination-body">
      <ActionError>{action.error}</ActionError>
      {load.error && (
        <Notice
          tone="error"
          retryLabel="Retry"
          retrying={load.refreshing}
          onRetry={disabled ? undefined : () => void load.reload()}
        >
          {load.error}
        </Notice>
      )}
      {successMessage && <Notice tone="success">{successMessage}</Notice>}
      {load.loading && <Skeleton shape="text" label="Checking calendars…" />}
      {data && (
        <>
          <SelectField
            label={kind === 'primary' ? 'Primary calendar' : `Calendar for this ${kind}`}
            disabled={!isIdle}
            options={getCalendarOptions(data, selectedKey)}
            value={selectedKey}
            onChange={(newKey) => {
              // From here on the pick hides the saved key. The scheduling button stays disabled
              // until both match again, since the assistant is told to use the saved calendar.
              setUserSelectedKey(newKey)
              setSuccessMessage('')
            }}
          />
          {isCreating && (
            <TextField
              label="Calendar name"
              maxLength={150}
              disabled={!isIdle}
              value={newName}
              onChange={setNewName}
            />
          )}
          <Toolbar>
            <Button
              tone="primary"
              busy={action.isBusy('save')}
              disabled={isButtonDisabled('save') || !selectedKey || (isCreating && !newName.trim())}
              onClick={() => void saveCalendarDestination(data)}
            >
              {isCreating ? 'Create & select' : 'Save calendar'}
            </Button>
            <Button
              busy={action.isBusy('refresh')}
              disabled={isButtonDisabled('refresh')}
              onClick={() => void action.run('refresh', load.reloadFresh)}
            >
              Refresh list
            </Button>
            {kind !== 'primary' && onSchedule && (
              <Button
                busy={action.isBusy('schedule')}
                disabled={isButtonDisabled('schedule') || !savedKey || selectedKey !== savedKey}
                onClick={() =>
                  void action.run('schedule', () =>
                    onSchedule(getSchedulePromptForAssistant(context, name)),
                  )
                }
              >
                Schedule with QV
              </Button>
            )}
          </Toolbar>
          {(data.errors.length > 0 || data.message) && (
            <p role="status" className="qv-field-help">
              {data.message ||
                'Some connected calendars could not be listed. Your saved choice has not changed.'}
            </p>
          )}
        </>
      )}
      <Section
        title="About this choice"
        icon="info"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <p>{kind === 'primary' ? ABOUT_PRIMARY : getDestinationHelpText(kind)}</p>
      </Section>
    </div>
  )
}

/**
 * Returns the calendars that the user can choose. If the saved calendar is no longer available, it
 * stays visible, but can't be selected again.
 */
function getCalendarOptions(data: CalendarDestinationChoice, selectedKey: string): SelectOption[] {
  const { choices, selection, primary } = data
  // Without an extra option for such a key, the select's value would match none of its options.
  // The empty key and `__new` are excluded because they have fixed options of their own.
  const isMissing =
    selectedKey !== '' &&
    selectedKey !== NEW_CALENDAR &&
    !choices.some(({ source_key }) => source_key === selectedKey)
  // Without a saved selection, the key can come from the current primary calendar, so that
  // calendar's name is the better label.
  const missingLabel = selection
    ? 'Saved calendar — refresh or choose again'
    : primary?.name || 'Current calendar'
  return [
    { value: '', label: 'Choose a calendar…' },
    ...(isMissing ? [{ value: selectedKey, label: missingLabel, disabled: true }] : []),
    ...choices.map(({ source_key, name }) => ({ value: source_key, label: name })),
    { value: NEW_CALENDAR, label: 'Create a QV calendar…' },
  ]
}

const SUCCESS_MESSAGES = {
  primary:
    'Primary calendar saved. This applies to new bookings; existing meetings stay where they are.',
  other: 'Calendar saved. No events have been added yet.',
}

const ABOUT_PRIMARY =
  'Use a QV calendar without connecting another service, or choose a writable Google or Outlook calendar. New guest bookings are kept in QV and copied to the selected provider calendar. Booking availability and conflict calendars remain controlled in Calendar settings. Changing this choice does not move existing events.'

const getDestinationHelpText = (recordKind: string) =>
  `Choose your usual QV, Google or Outlook calendar, or create a separate QV calendar for this ${recordKind}. Saving the choice does not schedule anything or change deadlines. Schedule with QV uses the saved details and asks for missing dates or times.`
