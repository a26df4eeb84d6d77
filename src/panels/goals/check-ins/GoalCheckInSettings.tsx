/*
 * Edits a goal's check-in settings and saves them through one of two service actions. The saved
 * time is turned into local time for the input, checked with the other values by `CHECK_IN_RULES`,
 * and turned back into UTC when it is sent. Saving and skipping share one success message, which
 * is hidden as soon as the form has unsaved changes.
 */
import { useState } from 'react'
import {
  Button,
  CheckboxGroupField,
  CheckboxField,
  FieldGrid,
  FieldGroup,
  HintText,
  Notice,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import {
  deviceTimeZone,
  formatDateTime,
  formatLocalIsoDateTime,
  parseTimeFromService,
  convertLocalTimeToUtc,
} from '../../../lib/time.ts'
import { Heading } from '../parts.tsx'
import type { CheckInSettings } from '../records.ts'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { hourLabel } from '../format.ts'
import { CHECK_IN_RULES, getCheckInSavedMessage } from './rules.ts'

/**
 * Used for the form and for both `sendAction` calls of a save, so that they carry the same name.
 */
const FORM_NAME = 'check-in settings'

/**
 * The values are the numbers 0 to 23, which are stored as they are in `quiet_start` and
 * `quiet_end`.
 */
const HOURS = Array.from({ length: 24 }, (_, hour) => ({ value: hour, label: hourLabel(hour) }))

/** Settings for when and how the assistant helps with the goal without being asked. */
export function GoalCheckInSettings({ openedGoal }: { openedGoal: OpenGoal }) {
  // Without a saved time, the input starts empty, and the hint and the skip button are left out.
  const nextCheckIn = parseTimeFromService(openedGoal.goal.checkInSettings.next_check_at)
  const [successMessage, setSuccessMessage] = useState('')
  // A `datetime-local` input takes a local time without a zone, so the service's format can't be
  // used directly. These values also serve to reset the schedule when another mode is selected
  // below.
  const initialValues: CheckInSettings = {
    ...openedGoal.goal.checkInSettings,
    next_check_at: nextCheckIn ? formatLocalIsoDateTime(nextCheckIn) : '',
  }
  // Clears the old message first, so that it can't stay next to the error if this save fails. A
  // failed `sendAction` throws before the new message is set.
  const saveCheckInSettings = async (settings: CheckInSettings) => {
    const { mode, help } = settings
    setSuccessMessage('')
    // Only the scheduled mode sends the schedule. The other modes send just `mode` and `help`.
    const serviceMessage =
      mode === 'scheduled'
        ? await openedGoal.sendAction('checkin', getCheckInFields(settings), FORM_NAME)
        : await openedGoal.sendAction('support', { mode, help }, FORM_NAME)
    setSuccessMessage(getCheckInSavedMessage(serviceMessage))
  }
  const form = useGoalForm(openedGoal, {
    formName: FORM_NAME,
    initialValues,
    save: saveCheckInSettings,
    checks: CHECK_IN_RULES,
  })
  // Follows the selected mode, not the saved one, so the schedule fields appear before anything is
  // saved.
  const isScheduled = form.values.mode === 'scheduled'
  const isDisabled = form.saving || openedGoal.action.busy
  // The skip button is disabled while the form has unsaved changes. The message would be hidden
  // then, and the time shown in the input could differ from the saved one that is skipped.
  const skipNextCheckIn = () =>
    openedGoal.runAction('skip', {}, () => setSuccessMessage('Next check-in skipped.'))
  // `noValidate` turns off the browser's own validation messages, leaving validation to the form's
  // checks.
  return (
    <form className="qv-goal-form" noValidate onSubmit={form.submit}>
      <SelectField
        label="Check-in preference"
        options={[
          { value: 'asked', label: 'When I ask' },
          { value: 'briefings', label: 'In my morning and afternoon updates' },
          { value: 'scheduled', label: 'On a schedule I choose' },
        ]}
        {...form.field('mode')}
        // Turning off scheduled check-ins hides the fields for the schedule, so discard unsaved
        // changes to them.
        onChange={(mode) =>
          form.change(
            mode === 'scheduled' ? { mode } : { ...initialValues, mode, help: form.values.help },
          )
        }
      />
      <Heading
        helpTitle="About proactive support"
        help="These preferences work within your main proactive setting. Scheduled check-ins are simple nudges with your latest recorded value when you choose a progress review. Suggestions invite a conversation about next steps. Morning and afternoon help joins your existing updates and uses available dated observations. Quorvin does not start an external workflow just because a goal exists."
      >
        Help with
      </Heading>
      <CheckboxGroupField
        label="Help with"
        hideLabel
        options={[
          { value: 'check_in', label: 'Checking in' },
          { value: 'suggestions', label: 'Suggestions' },
          { value: 'review', label: 'Reviewing progress' },
        ]}
        {...form.field('help')}
      />
      {isScheduled && (
        <>
          {nextCheckIn && (
            <HintText>Next saved check-in: {formatDateTime(nextCheckIn.getTime())}</HintText>
          )}
          <FieldGrid columns={2}>
            <TextField
              label="First check-in (your device time)"
              type="datetime-local"
              {...form.field('next_check_at')}
            />
            <SelectField
              label="Repeat"
              options={[
                { value: 1, label: 'Daily' },
                { value: 2, label: 'Every 2 days' },
                { value: 7, label: 'Weekly' },
                { value: 14, label: 'Every 2 weeks' },
                { value: 30, label: 'Every 30 days' },
              ]}
              {...form.field('every_days')}
            />
            <SelectField label="Quiet hours start" options={HOURS} {...form.field('quiet_start')} />
            <SelectField label="Quiet hours end" options={HOURS} {...form.field('quiet_end')} />
          </FieldGrid>
          <FieldGroup label="Delivery">
            <CheckboxField label="In-app notification" {...form.field('bell')} />
            <CheckboxField label="Email" {...form.field('email')} />
          </FieldGroup>
        </>
      )}
      <ActionError>{form.error && `Not saved. ${form.error}`}</ActionError>
      {successMessage && !form.dirty && <Notice tone="success">{successMessage}</Notice>}
      <Toolbar>
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={openedGoal.action.busy || !form.dirty}
        >
          Save support settings
        </Button>
        {isScheduled && nextCheckIn && (
          <Button disabled={isDisabled || form.dirty} onClick={skipNextCheckIn}>
            Skip next check-in
          </Button>
        )}
      </Toolbar>
    </form>
  )
}

/**
 * Leaves out `mode`, because the `checkin` action is sent just for scheduled check-ins. The time
 * is read in the device's zone: 09:00 on a device two hours ahead of UTC is sent as 07:00 UTC. The
 * quiet hours are not converted but sent as plain hours, together with the zone's name.
 */
const getCheckInFields = (settings: CheckInSettings) => ({
  next_check_at: convertLocalTimeToUtc(settings.next_check_at),
  timezone: deviceTimeZone(),
  every_days: settings.every_days,
  quiet_start: settings.quiet_start,
  quiet_end: settings.quiet_end,
  bell: settings.bell,
  email: settings.email,
  help: settings.help,
})
