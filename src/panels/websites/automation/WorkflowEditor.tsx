import { useEffect, useRef } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  FieldGrid,
  HelpTrigger,
  HintText,
  NumberField,
  ActionError,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { TimezoneSelect } from '../../../publishing/index.ts'
import { TimeOfDaySelect } from '../times/TimeOfDaySelect.tsx'
import type { CalendarAutomationStatus, CalendarWorkflow } from './automation.ts'
import { ConnectedCalendarFields } from './ConnectedCalendarFields.tsx'
import { useCalendarChoice } from './useCalendarChoice.ts'
import { useWorkflowForm } from './useWorkflowForm.ts'
import { hasDifferentCalendar } from './workflowDraft.ts'
import { WorkflowImageSettings } from './WorkflowImageSettings.tsx'

interface WorkflowEditorProps {
  siteId: number | string
  status: CalendarAutomationStatus
  /** Null for a new workflow. */
  saved: CalendarWorkflow | null
  /** Reloads the status of the calendar automation, which includes the brand kits. */
  refresh: () => Promise<boolean>
  onSaved: (message: string) => void
  onClose: () => void
}

const SOURCES = [
  { value: 'gmail', label: 'Connected Google account' },
  { value: 'outlook', label: 'Connected Microsoft / Outlook account' },
  { value: 'feed', label: 'Published Google or Outlook ICS link' },
] as const

/** Form for a calendar workflow: which calendar it watches, and what happens to the events. */
export function WorkflowEditor(props: WorkflowEditorProps) {
  const { siteId, status, saved, refresh, onSaved, onClose } = props
  // `settings` is like `form`, but each change also resets the user's consent (`confirmed`).
  const { form, settings } = useWorkflowForm({ siteId, saved, onSaved })
  const { values, saving } = form
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    heading.current?.focus({ preventScroll: true })
    heading.current?.scrollIntoView({ block: 'nearest', behavior: getScrollBehavior() })
  }, [])

  const isFeed = values.source_kind === 'feed'
  const calendarChoice = useCalendarChoice(siteId, values)
  const hasCalendar = isFeed
    ? values.feed_url.trim() !== '' || saved?.source_kind === 'feed'
    : calendarChoice.isAvailable
  const hasImage = values.image_mode !== 'library' || values.image_file_id !== null
  const canSubmit = hasCalendar && hasImage && values.confirmed
  const isAuto = values.approval_mode === 'auto'
  function getSubmitLabel() {
    if (saving) return 'Saving…'
    if (saved) return 'Save settings'
    return isAuto ? 'Enable automatic publishing' : 'Enable review workflow'
  }
  return (
    <form className="qv-automation-editor" aria-label="Calendar workflow" onSubmit={form.submit}>
      <h4 ref={heading} tabIndex={-1}>
        {saved ? `Edit settings — ${values.label}` : 'Connect a calendar to this website'}
      </h4>
      <FieldGrid columns={2}>
        <TextField label="Workflow name" required maxLength={240} {...settings.field('label')} />
        <SelectField
          label="Calendar source"
          options={SOURCES}
          {...settings.field('source_kind')}
          onChange={(source_kind) =>
            settings.change({
              source_kind,
              connection_uuid: '',
              calendar_id: '',
            })
          }
        />
        {isFeed ? (
          <TextField
            className="qv-field-wide"
            label="Published ICS calendar link"
            type="url"
            placeholder={
              saved?.source_kind === 'feed'
                ? 'Saved securely — leave blank to keep this feed'
                : 'https://calendar.example.com/public/basic.ics'
            }
            beside={
              <HelpTrigger variant="assistant-help" title="Published calendar link">
                Use the calendar’s published .ics link. Leave this blank when editing to keep the
                saved link. Enter a new link to watch a different feed.
              </HelpTrigger>
            }
            {...settings.field('feed_url')}
          />
        ) : (
          <ConnectedCalendarFields
            connections={status.connections}
            values={values}
            calendarChoice={calendarChoice}
            disabled={saving}
            change={settings.change}
          />
        )}
      </FieldGrid>
      {saved && hasDifferentCalendar(values, saved) && (
        <HintText as="div">
          Changing calendars stops pending work from the old calendar. Existing WordPress events
          stay.{' '}
          <HelpTrigger variant="assistant-help" title="Change calendar">
            Quorvin retains old calendar links so switching back does not start duplicate imports.
            The new calendar will be checked after you save an active workflow. Paused and cancelled
            workflows stay stopped.
          </HelpTrigger>
        </HintText>
      )}
      <FieldGrid columns={2}>
        <SelectField
          label="Publication"
          options={[
            { value: 'review', label: 'Prepare for approval — notify my Quorvin inbox' },
            { value: 'auto', label: 'Publish automatically' },
          ]}
          {...settings.field('approval_mode')}
        />
        <SelectField
          label="Event description"
          options={[
            { value: 'original', label: 'Use the exact calendar description — no changes' },
            { value: 'polish', label: 'Let Quorvin rewrite based on the calendar description' },
          ]}
          {...settings.field('copy_mode')}
        />
      </FieldGrid>
      <WorkflowImageSettings
        isNew={!saved}
        guidance={status.image_guidance}
        values={values}
        disabled={saving}
        change={settings.change}
        onRefreshGuidance={refresh}
      />
      <Section
        title="Advanced schedule settings"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <FieldGrid columns={2}>
          <div>
            <HintText as="div">
              Check daily at{' '}
              <HelpTrigger variant="assistant-help" title="Schedule and timezone">
                A new workflow starts with an initial check. Saving an existing workflow doesn’t
                change its schedule; choose “Generate now” to run an extra check. For all-day dates
                and feeds without a time zone, use the calendar’s own time zone. Events are sent to
                WordPress in the workflow’s time zone, and overnight events keep their correct dates
                and times.
              </HelpTrigger>
            </HintText>
            <TimeOfDaySelect
              label="Daily check"
              value={values.run_time}
              disabled={saving}
              onChange={(run_time) => settings.change({ run_time })}
            />
          </div>
          <TimezoneSelect
            value={values.timezone}
            zones={status.timezones}
            disabled={saving}
            onChange={(timezone) => settings.change({ timezone })}
          />
          <NumberField label="Days ahead" min={7} max={365} {...settings.field('horizon_days')} />
          <SelectField
            label="Explicit source cancellations"
            options={[
              { value: 'review', label: 'Ask me before unpublishing' },
              { value: 'unpublish', label: 'Move the linked event to draft' },
            ]}
            {...settings.field('cancellation_policy')}
          />
        </FieldGrid>
      </Section>
      {saved && (
        <HintText as="div">
          Applies to future processing. Published events stay unchanged.{' '}
          <HelpTrigger variant="assistant-help" title="Saving settings">
            Saving doesn’t restart the month or redo existing copy and images; prepared content is
            kept. Switching to automatic publishing releases any events waiting for approval.
            Calendar changes still update imported events, and “Generate now” only looks for new or
            changed ones.
          </HelpTrigger>
        </HintText>
      )}
      <CheckboxField
        label={
          isAuto
            ? 'Allow automatic publishing and updates.'
            : 'Prepare for approval and notify my Quorvin inbox.'
        }
        value={values.confirmed}
        readOnly={saving}
        onChange={(confirmed) => form.change({ confirmed })}
      />
      <ActionError>{form.error}</ActionError>
      <div className="qv-automation-buttons">
        <Button type="submit" tone="primary" busy={saving} disabled={!canSubmit}>
          {getSubmitLabel()}
        </Button>
        <Button
          tone="quiet"
          onClick={() => {
            form.discard()
            onClose()
          }}
        >
          Cancel
        </Button>
      </div>
    </form>
  )
}
