import { Button, Card, Cards, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { WorkflowIcon } from '../cards/WorkflowIcon.tsx'
import { getDestinationStatusText } from '../destinationSetup.ts'
import { SERVICES, type ServiceKey, type WorkflowsOverview } from '../workflows.ts'

interface WorkflowSetupProps {
  overview: WorkflowsOverview
  onChooseDestination: (service: ServiceKey) => void
  onOpenSettings: (section: string) => void
  onOpenIntegrations: () => void
  onOpenProfile: () => void
}

const NAMES: Record<ServiceKey, string> = {
  crm: 'CRM',
  calendar: 'Company calendar',
  ticketing: 'Support / tasks',
}

/** Shows to which company services workflows send their records. */
export function WorkflowSetup(props: WorkflowSetupProps) {
  const { overview, onChooseDestination, onOpenSettings, onOpenIntegrations, onOpenProfile } = props
  const { sources: companyDestinations, intake, personal_calendar: calendar } = overview
  return (
    <Section toolGroup="auto" icon="settings" title="Your workflow setup">
      <Cards size="small">
        {SERVICES.map((key) => {
          const destination = companyDestinations[key]
          return (
            <Card
              key={key}
              startContent={<WorkflowIcon name={key} />}
              title={NAMES[key]}
              onOpen={() => onChooseDestination(key)}
            >
              <b>{destination?.label || 'None chosen'}</b>
              {destination?.target_name && <span>{destination.target_name}</span>}
              <HintText>{getDestinationStatusText(destination)}</HintText>
            </Card>
          )
        })}
      </Cards>
      <Toolbar>
        <Button icon="bell" onClick={() => onOpenSettings('reception')}>
          Notifications & reminders
        </Button>
      </Toolbar>
      <Section title="How to Set Up" hidesTitleFromAssistant className="qv-section-quiet">
        <p>
          Connect providers in Integrations, choose one company destination per service, then add
          subscribers and enable the email workflows you want.
        </p>
        {intake.address ? (
          <p>
            Forward customer requests to: <a href={`mailto:${intake.address}`}>{intake.address}</a>
          </p>
        ) : (
          <p>Check Account Settings for your intake address.</p>
        )}
        <HintText>
          This is your account’s shared request address. It is separate from the personal inbox
          selected for briefing email summaries.
        </HintText>
        <p>
          Your briefing calendar:{' '}
          {calendar ||
            'Choose or reconnect your default calendar in Profile → Email & Calendar Accounts.'}
        </p>
        <Toolbar>
          <Button size="small" onClick={onOpenIntegrations}>
            Integrations
          </Button>
          <Button size="small" onClick={() => onOpenSettings('calendar')}>
            Choose company destinations
          </Button>
          <Button size="small" onClick={onOpenProfile}>
            My calendar & inbox
          </Button>
        </Toolbar>
      </Section>
    </Section>
  )
}
