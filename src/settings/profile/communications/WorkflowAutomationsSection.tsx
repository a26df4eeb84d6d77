/*
 * Renders one toggle for each entry in `WORKFLOWS` and binds it to the profile form through the
 * entry's name. Toggling edits the form's draft, and nothing in this code saves it. The morning
 * briefing has an additional hint with a link to the news preferences, which follows the draft
 * value and so appears as soon as the toggle is switched on.
 */
import { Calculator, CircleCheck, Contrast } from 'lucide-react'
import type { ComponentProps } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import { Button, HelpPopover, HintText, Section, ToggleRow } from '../../../kit/ui/index.ts'
import type { ProfileFields, ProfileFlag } from '../profile.ts'

interface WorkflowAutomationsSectionProps {
  form: Form<ProfileFields>
  /**
   * Opens the news preferences from the link under the morning briefing, which is its only use
   * here.
   */
  onOpenNews: () => void
}

/** Section for choosing which alerts and briefings the user receives. */
export const WorkflowAutomationsSection = ({
  form,
  onOpenNews,
}: WorkflowAutomationsSectionProps) => (
  <Section toolGroup="pf" icon="bolt" title="Workflow Automations">
    <HelpPopover title="Workflow Automations">
      <HintText>
        Toggle notifications on or off for your account. These control whether you receive alerts
        from each workflow.
      </HintText>
    </HelpPopover>
    <div>
      {WORKFLOWS.map(({ name, ...rowProps }) => (
        <div key={name}>
          <ToggleRow {...rowProps} {...form.field(name)} assistantFieldName="checked" />
          {name === 'workflow_morning_briefing' && form.values[name] && (
            <HintText>
              Control which headlines appear in your morning email from{' '}
              <Button tone="quiet" size="small" className="qv-profile-link" onClick={onOpenNews}>
                News Preferences
              </Button>{' '}
              or by telling Quorvin in chat what kinds of news you prefer.
            </HintText>
          )}
        </div>
      ))}
    </div>
  </Section>
)

/**
 * Takes the display props from `ToggleRow` itself, so an entry accepts exactly what the row does.
 * That is why `icon` can be either a name such as "sun" or an element such as `<Contrast />`. The
 * component separates `name` from the rest and spreads the remaining props onto the row, so a
 * property added here would reach `ToggleRow` too.
 */
interface Workflow extends Pick<
  ComponentProps<typeof ToggleRow>,
  'label' | 'help' | 'icon' | 'iconColor'
> {
  /**
   * Serves as both the form field and the React key, so two entries must not share a name. The
   * type limits it to the profile's flags, which suits a toggle.
   */
  name: ProfileFlag
}

/**
 * The order here is the order on screen, and a new entry needs no other change to get its own row.
 * The list can stand below the component because it is read during rendering, after the module has
 * been evaluated. The name "workflow_morning_briefing" is also compared in the component, so the
 * hint with the news link depends on it staying the same in both places.
 */
const WORKFLOWS: readonly Workflow[] = [
  {
    name: 'proactive_chat_reminders',
    label: 'In-Chat Reminders',
    help: 'Quorvin briefly mentions your top priorities when you start chatting each day',
    icon: 'chat',
    iconColor: 'emerald',
  },
  {
    name: 'workflow_morning_briefing',
    label: 'Morning Briefing',
    help: 'Daily summary at 7am — calendar, tasks, leads, Jira tickets',
    icon: 'sun',
    iconColor: 'accent',
  },
  {
    name: 'workflow_afternoon_briefing',
    label: 'Afternoon Briefing',
    help: 'End-of-day summary at 3:30pm — recap & tomorrow preview',
    icon: <Contrast />,
    iconColor: 'indigo',
  },
  {
    name: 'workflow_voicemail_alerts',
    label: 'Voicemail Alerts',
    help: 'Notifications when voicemails are received — auto-classifies & creates leads',
    icon: 'phone',
    iconColor: 'teal',
  },
  {
    name: 'workflow_daily_tasks_alert',
    label: 'Daily Tasks Summary',
    help: 'End-of-day checklist summary at 4:30pm — completed & pending',
    icon: <CircleCheck />,
    iconColor: 'accent',
  },
  {
    name: 'workflow_estimate_request',
    label: 'Estimate Requests',
    help: 'Notifications when RFQs come in via website or email',
    icon: <Calculator />,
    iconColor: 'green',
  },
  {
    name: 'workflow_meeting_request',
    label: 'Meeting Requests',
    help: 'Notifications when meeting/appointment requests come in',
    icon: 'calendar',
    iconColor: 'blue',
  },
  {
    name: 'workflow_tech_support',
    label: 'Tech Support',
    help: 'Notifications when tech support requests come in',
    icon: 'settings',
    iconColor: 'yellow',
  },
  {
    name: 'workflow_catch_all',
    label: 'Catch-All Emails',
    help: "Notifications for emails that don't match other workflows",
    icon: 'mail',
    iconColor: 'purple',
  },
]
