/*
 * Renders the card for the morning or the afternoon briefing, with its steps, schedule,
 * subscribers and figures. The fixed texts and the list of steps come from a table keyed by
 * `kind`, while subscribers and counts come from `data`. The steps are combined with the connected
 * services, and choosing one is passed up to the parent. Sending by hand asks for confirmation
 * first and then runs through the action runner, which supplies the button's busy state and the
 * error below it.
 */
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Chips,
  confirmAction,
  HintText,
  ActionError,
  StatisticCard,
  StatisticCards,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import type { WorkflowStep } from '../workflowSteps.ts'
import { SubscriberSummary } from '../subscribers/SubscriberSummary.tsx'
import type { Briefing, Destinations, ServiceKey } from '../workflows.ts'
import { WorkflowStepStrip } from './WorkflowStepStrip.tsx'
import { WorkflowCardFrame } from './WorkflowCardFrame.tsx'
import { CountStat } from './WorkflowCard.tsx'

interface BriefingCardProps {
  kind: 'morning' | 'afternoon'
  data: Briefing
  /**
   * The connected services that the briefing uses: those of the company, except for the calendar,
   * which is the user's own.
   */
  destinations: Destinations
  /**
   * `WorkflowSections` sends "calendar" to the user's profile and the other services to the
   * company's setup pages.
   */
  onChooseDestination: (service: ServiceKey) => void
  /**
   * In `WorkflowSections` this promise covers both the sending and the reload after it, so a
   * failed reload rejects it too, although the briefing was already sent.
   */
  onSend: () => Promise<void>
  onEditSubscribers: () => void
}

/**
 * The keys must match the values of `kind`. `time` is only display text for the trigger and the
 * schedule badge, so changing it here doesn't move the actual run.
 */
const BRIEFINGS = {
  morning: {
    icon: 'sun',
    title: 'Morning Briefing',
    description: 'Daily email summary of calendar, tasks, leads, and deals',
    time: '7:00 AM',
    // These steps don't depend on the destinations, so the argument passed by the card is ignored.
    // Leads and deals share the kind "crm" and therefore the same destination.
    getSteps: (): WorkflowStep[] => [
      { kind: 'calendar', heading: 'CALENDAR', caption: 'Today’s Events' },
      { kind: 'ticketing', heading: 'TASKS', caption: 'Open Tasks' },
      { kind: 'crm', heading: 'LEADS', caption: 'New Yesterday' },
      { kind: 'crm', heading: 'DEALS', caption: 'Closing Soon' },
      { kind: 'mail', heading: 'EMAIL', caption: 'Send Briefing' },
    ],
  },
  afternoon: {
    icon: 'sunset',
    title: 'Afternoon Briefing',
    description: 'End-of-day summary with activity recap and tomorrow preview',
    time: '3:30 PM',
    // A missing ticketing service and one with an empty label are treated alike: the step reads
    // "SUPPORT" and "None chosen". With the label "Help Desk" it reads "Help Desk" and "Selected
    // destination".
    getSteps: ({ ticketing }: Destinations): WorkflowStep[] => [
      { kind: 'calendar', heading: 'REMAINING', caption: 'Today’s Events' },
      { kind: 'workflow', heading: 'ACTIVITY', caption: 'Quorvin Today' },
      {
        kind: 'ticketing',
        heading: ticketing?.label || 'SUPPORT',
        caption: ticketing?.label ? 'Selected destination' : 'None chosen',
      },
      { kind: 'calendar', heading: 'TOMORROW', caption: 'Preview' },
      { kind: 'mail', heading: 'EMAIL', caption: 'Send Briefing' },
    ],
  },
}

/** A card for a briefing: a summary that is sent by email every weekday. */
export function BriefingCard(props: BriefingCardProps) {
  const { kind, data, destinations, onChooseDestination, onSend, onEditSubscribers } = props
  const { icon, title, description, time, getSteps } = BRIEFINGS[kind]
  const action = useActionRunner()
  // If the user declines, `onSend` isn't called and the card stays as it is.
  const confirmAndSendBriefing = () => {
    if (confirmAction(`Send ${kind} briefing now?`)) void action.run('send', onSend)
  }
  // The button in the hint uses the same callback as the step strip, with "calendar" fixed. If
  // `formatDate` returns an empty text for the last sending, a dash is shown instead.
  return (
    <WorkflowCardFrame
      icon={icon}
      title={title}
      description={description}
      end={<small className="qv-process-state">SCHEDULED</small>}
    >
      <WorkflowStepStrip
        trigger={{ icon: 'clock', label: `${time} Daily` }}
        steps={getSteps(destinations)}
        destinations={destinations}
        onChooseDestination={onChooseDestination}
      />
      <HintText as="div">
        Calendar events use each subscriber’s Profile default. Your calendar is shown here.{' '}
        <Button tone="quiet" size="small" onClick={() => onChooseDestination('calendar')}>
          Change my briefing calendar
        </Button>
      </HintText>
      <div className="qv-process-trigger">
        <b>Schedule:</b>
        <Chips>
          <Badge>{time}</Badge>
          <Badge>Weekdays</Badge>
        </Chips>
      </div>
      <SubscriberSummary subscribers={data.subscribers} onEdit={onEditSubscribers} />
      <StatisticCards className="qv-process-figures">
        <CountStat label="Sent (7d)" value={data.total_7d} />
        <CountStat label="Delivered" value={data.completed_7d} tone="success" />
        <StatisticCard
          label="Last Sent"
          tone="info"
          value={formatDate(data.last_sent_at, { year: false, ifNoZone: 'local' }) || '—'}
        />
      </StatisticCards>
      <Toolbar>
        <Button icon="mail" busy={action.busy} onClick={confirmAndSendBriefing}>
          Send Now
        </Button>
      </Toolbar>
      <ActionError>{action.error}</ActionError>
    </WorkflowCardFrame>
  )
}
