import type { Loaded } from '../../kit/data/index.ts'
import type { OwnHost, SectionFocus } from '../../kit/panels/index.ts'
import { Button, HelpTrigger, Section } from '../../kit/ui/index.ts'
import { CompanyRequestSettings } from '../service-requests/index.ts'
import { BriefingCard } from './cards/BriefingCard.tsx'
import { VoicemailAlertsCard } from './cards/VoicemailAlertsCard.tsx'
import { WorkflowCard } from './cards/WorkflowCard.tsx'
import { getDestinationSetupPage } from './destinationSetup.ts'
import { WorkflowSetup } from './setup/WorkflowSetup.tsx'
import { SignupWorkflowsSection } from './signups/SignupWorkflowsSection.tsx'
import { WebsiteFormsSection } from './website-forms/WebsiteFormsSection.tsx'
import {
  sendBriefing,
  setWorkflowActive,
  type Destinations,
  type ServiceKey,
  type Workflow,
  type WorkflowDestination,
  type WorkflowsOverview,
} from './workflows.ts'

interface WorkflowSectionsProps {
  overview: WorkflowsOverview
  load: Loaded<WorkflowsOverview>
  host: OwnHost<'workflows'>
  /** The section of the company settings to open. */
  focus: SectionFocus | null
  toast: (text: string) => void
  onEditSubscribers: (slug: string) => void
}

/** The company's workflow settings, and a card for each workflow. */
export function WorkflowSections(props: WorkflowSectionsProps) {
  const { overview, load, host, focus, toast, onEditSubscribers } = props
  const companyDestinations: Destinations = overview.sources
  const {
    openSettings,
    openProfile,
    openIntegrations,
    openDestinationSetup,
    openBriefingDestinationSetup,
  } = createSetupNavigation(host, focus, companyDestinations)

  // Briefings use the company's services, except for the calendar, which is the user's own.
  const briefingDestinations: Destinations = {
    ...companyDestinations,
    calendar: getPersonalCalendarDestination(overview),
  }

  const sendBriefingAndReload = async (kind: 'morning' | 'afternoon') => {
    toast(await sendBriefing(kind))
    await load.reload()
  }

  return (
    <>
      <div className="qv-workflow-settings">
        <WorkflowSetup
          overview={overview}
          onChooseDestination={openDestinationSetup}
          onOpenSettings={openSettings}
          onOpenIntegrations={openIntegrations}
          onOpenProfile={openProfile}
        />
        <Section
          toolGroup="auto"
          icon="settings"
          title="Company workflow settings"
          openSignal={focus?.revision}
          mountOnOpen
        >
          <HelpTrigger variant="assistant-help" title="Shared company settings">
            <p>
              These recipients, reminders and destinations are shared by incoming service calls and
              emails. Choosing a destination here updates every workflow that uses that company
              service. Briefing subscriptions and personal calendars remain separate.
            </p>
          </HelpTrigger>
          <CompanyRequestSettings host={host} focus={focus} onSaved={() => void load.reload()} />
        </Section>
        <WebsiteFormsSection />
        <SignupWorkflowsSection />
      </div>
      {overview.workflows
        .filter((workflow) => !hasOwnCard(workflow))
        .map((workflow) => (
          <WorkflowCard
            key={workflow.id}
            workflow={workflow}
            destinations={companyDestinations}
            onChooseDestination={openDestinationSetup}
            onToggle={(isOn) => toggleWorkflow(workflow, isOn, load)}
            onEditSubscribers={() => onEditSubscribers(workflow.slug)}
            onOpenLogs={() =>
              host.openRelated('workflow_logs', {
                workflowId: workflow.id,
                workflowName: workflow.name,
                backTo: 'list',
              })
            }
          />
        ))}
      {(['morning', 'afternoon'] as const).map((kind) => (
        <BriefingCard
          key={kind}
          kind={kind}
          data={overview.briefings[kind]}
          destinations={briefingDestinations}
          onChooseDestination={openBriefingDestinationSetup}
          onSend={() => sendBriefingAndReload(kind)}
          onEditSubscribers={() => onEditSubscribers(`${kind}-briefing`)}
        />
      ))}
      <VoicemailAlertsCard
        data={overview.voicemail}
        destinations={companyDestinations}
        inbox={overview.intake.address}
        onChooseDestination={openDestinationSetup}
        onEditSubscribers={() => onEditSubscribers('voicemail-alerts')}
      />
      <aside className="qv-process">
        <h3>Need a custom workflow?</h3>
        <p>Contact the dev team to create industry-specific automations.</p>
        <Button icon="chat" onClick={() => host.closeAndPrefill('I need a custom workflow: ')}>
          Request Custom Workflow
        </Button>
      </aside>
    </>
  )
}

/** Returns functions that open the pages on which users set up what the workflows need. */
function createSetupNavigation(
  host: OwnHost<'workflows'>,
  focus: SectionFocus | null,
  companyDestinations: Destinations,
) {
  const openIntegrations = () => host.open('integrations')
  const openProfile = () => host.open('profile', { initialSection: 'email_accounts' })
  /** Opens a section of the company settings, which are part of this panel. */
  function openSettings(section: string) {
    // The new revision opens the section again, even if the user has collapsed it in the meantime.
    const revision = (focus?.revision ?? 0) + 1
    host.changeTarget({ initialSettingsFocus: { section, revision } })
  }
  /** Opens the page on which the destination of a service, such as its calendar, is chosen. */
  function openDestinationSetup(service: ServiceKey) {
    const page = getDestinationSetupPage(companyDestinations[service])
    if (page === 'settings') openSettings(service)
    else if (page === 'profile') openProfile()
    else openIntegrations()
  }
  return {
    openIntegrations,
    openProfile,
    openSettings,
    openDestinationSetup,
    /** Users choose the calendar for their briefings in their profile. */
    openBriefingDestinationSetup: (service: ServiceKey) =>
      service === 'calendar' ? openProfile() : openDestinationSetup(service),
  }
}

async function toggleWorkflow({ id }: Workflow, isOn: boolean, load: Loaded<WorkflowsOverview>) {
  let is_active: boolean
  try {
    is_active = await setWorkflowActive(id, isOn)
  } catch (failure) {
    // Reload without a loading state, because the change may have been saved despite the error. If
    // that fails, too, the old data stays.
    void load.refreshInBackground().catch(() => {})
    throw failure
  }
  load.setData((current) => ({
    ...current,
    workflows: current.workflows.map((workflow) =>
      workflow.id === id ? { ...workflow, is_active } : workflow,
    ),
  }))
}

/** Briefings, which run on a schedule, and voicemail alerts have cards with their own options. */
const hasOwnCard = ({ trigger_type, slug }: Workflow) =>
  trigger_type === 'schedule' || slug === 'voicemail-alerts'

/**
 * Returns the user's own calendar and its status, because briefings use the calendar of the user
 * who receives them.
 */
function getPersonalCalendarDestination(overview: WorkflowsOverview): WorkflowDestination {
  const { personal_calendar_source: source, personal_calendar_ready: isReady } = overview
  return (
    source ?? {
      provider: '',
      label: '',
      target_name: '',
      status: isReady ? 'ready' : 'unavailable',
      setup_action: 'profile',
      action_label: 'Choose',
      status_text: 'Your briefing calendar',
    }
  )
}
