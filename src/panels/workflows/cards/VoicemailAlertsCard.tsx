import { Badge, Chips, StatisticCards } from '../../../kit/ui/index.ts'
import { SubscriberSummary } from '../subscribers/SubscriberSummary.tsx'
import type { Destinations, ServiceKey, WorkflowsOverview } from '../workflows.ts'
import { WorkflowStepStrip } from './WorkflowStepStrip.tsx'
import { WorkflowCardFrame } from './WorkflowCardFrame.tsx'
import { CountStat } from './WorkflowCard.tsx'

interface VoicemailCardProps {
  data: WorkflowsOverview['voicemail']
  destinations: Destinations
  inbox: string
  onChooseDestination: (service: ServiceKey) => void
  onEditSubscribers: () => void
}

const SERVICES = [
  'Grasshopper',
  'Google Voice',
  'RingCentral',
  'Vonage',
  'YouMail',
  'OpenPhone',
  'Dialpad',
]

export function VoicemailAlertsCard(props: VoicemailCardProps) {
  const { data, destinations, inbox, onChooseDestination, onEditSubscribers } = props
  const { ready, subscribers, stats } = data
  const crm = destinations.crm?.label
  const routes = [
    ['Spam/Sales', 'Logged only — no notification', 'error'],
    ['New Lead', crm ? `${crm} + service request` : 'Save service request', 'success'],
    ['Client Call', 'Catch-all notification', 'info'],
    ['Support', 'Tech support workflow', 'warning'],
    ['Personal', 'Catch-all notification', 'accent'],
  ] as const
  return (
    <WorkflowCardFrame
      icon="phone"
      title="Voicemail Alerts"
      description="Auto-classifies voicemails, creates leads, notifies subscribers"
      end={<small className="qv-process-state">{ready ? 'CONFIGURED' : 'NEEDS SETUP'}</small>}
    >
      <WorkflowStepStrip
        trigger={{ icon: 'mail', label: 'VM Email Received' }}
        steps={[
          { kind: 'document', heading: 'EXTRACT', caption: 'Transcript' },
          { kind: 'workflow', heading: 'AI', caption: 'Classify' },
          { kind: 'route', heading: 'ROUTE', caption: 'to Workflow' },
          { kind: 'bell', heading: 'NOTIFY', caption: 'Subscribers' },
        ]}
      />
      <b>Classification Routing</b>
      <ul className="qv-process-routes">
        {routes.map(([label, sub, tone]) => (
          <li key={label} data-tone={tone}>
            <b>{label}</b>
            <small>{sub}</small>
          </li>
        ))}
      </ul>
      <WorkflowStepStrip
        trigger={{ icon: 'route', label: 'When applicable' }}
        steps={[
          { kind: 'crm', heading: 'CRM', caption: crm || 'Contact' },
          { kind: 'calendar', heading: 'CALENDAR', caption: 'Meeting request' },
          { kind: 'ticketing', heading: 'SUPPORT', caption: 'Support request' },
        ]}
        destinations={destinations}
        onChooseDestination={onChooseDestination}
      />
      <div className="qv-process-trigger">
        <b>Supported Services:</b>
        <Chips>
          {SERVICES.map((service) => (
            <Badge key={service}>{service}</Badge>
          ))}
        </Chips>
        <p>
          <b>Trigger:</b> Forward voicemails to {inbox || 'Intake address not configured'} —
          detected automatically by sender/subject patterns
        </p>
      </div>
      <SubscriberSummary
        subscribers={subscribers}
        emptyText="No subscribers configured — voicemails will be logged but no one will be notified"
        onEdit={onEditSubscribers}
      />
      <StatisticCards className="qv-process-figures">
        <CountStat label="Total (7d)" value={stats.total} />
        <CountStat label="Leads" value={stats.new_lead} tone="success" />
        <CountStat label="Client" value={stats.client_call} tone="info" />
        <CountStat label="Support" value={stats.support_request} tone="warning" />
        <CountStat label="Spam" value={stats.spam_sales} tone="error" />
      </StatisticCards>
    </WorkflowCardFrame>
  )
}
