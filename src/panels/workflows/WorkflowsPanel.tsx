import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps, SectionFocus } from '../../kit/panels/index.ts'
import {
  Button,
  confirmAction,
  HelpTrigger,
  PanelFrame,
  RecordStates,
  ActionError,
  Section,
  useIsPhone,
  useToast,
} from '../../kit/ui/index.ts'
import { CompanyRequestSettings } from '../service-requests/index.ts'
import { BriefingCard } from './cards/BriefingCard.tsx'
import { VoicemailAlertsCard } from './cards/VoicemailAlertsCard.tsx'
import { WorkflowCard } from './cards/WorkflowCard.tsx'
import { getDestinationSetupPage } from './flow.ts'
import { WorkflowSetup } from './setup/WorkflowSetup.tsx'
import { SignupWorkflowsSection } from './signups/SignupWorkflowsSection.tsx'
import { WorkflowSubscribersDialog } from './subscribers/WorkflowSubscribersDialog.tsx'
import { WebsiteFormsSection } from './website-forms/WebsiteFormsSection.tsx'
import {
  runWorkflowsOnInbox,
  loadWorkflowsOverview,
  sendBriefing,
  setWorkflowActive,
  type Destinations,
  type ServiceKey,
  type WorkflowDestination,
  type WorkflowsOverview,
} from './workflows.ts'
import './workflows.css'

interface WorkflowsPanelProps extends PanelProps {
  host: OwnHost<'workflows'>
  /** The section of the company settings to open. */
  focus: SectionFocus | null
}

/** All automated processes of the company. */
export default function WorkflowsPanel({ host, focus, ...frame }: WorkflowsPanelProps) {
  const isPhone = useIsPhone()
  const load = useLoad(['workflows'], loadWorkflowsOverview, { reloadOn: [] })
  const toast = useToast(4000)
  const action = useActionRunner()
  const [editedSlug, setEditedSlug] = useState<string | null>(null)
  usePanelAdapter({
    view: editedSlug ? 'workflow:subscribers' : 'workflows',
    selected: { workflow: editedSlug },
    loading: load.loading,
  })

  const openIntegrations = () => host.open('integrations')
  const openProfile = () => host.open('profile', { initialSection: 'email_accounts' })
  const openSettings = (section: string) =>
    host.changeTarget({ initialSettingsFocus: { section, revision: (focus?.revision ?? 0) + 1 } })
  const openDestinationSetup = (
    destination: WorkflowDestination | null | undefined,
    service: ServiceKey,
  ) => {
    const setupPlace = getDestinationSetupPage(destination)
    if (setupPlace === 'settings') openSettings(service)
    else if (setupPlace === 'profile') openProfile()
    else openIntegrations()
  }

  const confirmAndRunWorkflowsOnInbox = () => {
    const question =
      'Check this account’s Quorvin intake inbox now? Matching active workflows may send replies and create requests.'
    if (!confirmAction(question)) return
    void action.run('inbox', async () => {
      const { checked, matched, executed } = await runWorkflowsOnInbox()
      toast(`Checked: ${checked} | Matched: ${matched} | Executed: ${executed}`)
      await load.reload()
    })
  }
  const sendBriefingAndReload = async (kind: 'morning' | 'afternoon') => {
    toast(await sendBriefing(kind))
    await load.reload()
  }

  return (
    <PanelFrame
      {...frame}
      family="automation"
      icon="bolt"
      title={isPhone ? 'Workflows' : 'Automated Workflows'}
      note="Configure and monitor automated business processes"
      closeLabel="Close"
      actions={
        <Button
          size="small"
          icon="refresh"
          busy={action.busy}
          disabled={!load.data || load.refreshing}
          onClick={confirmAndRunWorkflowsOnInbox}
        >
          {isPhone ? 'Run' : 'Run Now'}
        </Button>
      }
    >
      <ActionError>{action.error}</ActionError>
      <RecordStates load={load} shape="rows">
        {(overview) => {
          const sources: Destinations = overview.sources
          const personalSources: Destinations = {
            ...sources,
            calendar: getPersonalCalendarDestination(overview),
          }
          return (
            <>
              <div className="qv-workflow-settings">
                <WorkflowSetup
                  overview={overview}
                  onChoose={(service) => openDestinationSetup(sources[service], service)}
                  onOpenSettings={openSettings}
                  onOpenIntegrations={openIntegrations}
                  onOpenProfile={openProfile}
                />
                <Section
                  family="auto"
                  icon="settings"
                  title="Company workflow settings"
                  openRequest={focus?.revision}
                  mountOnOpen
                >
                  <HelpTrigger family="assistant-help" title="Shared company settings">
                    <p>
                      These recipients, reminders and destinations are shared by incoming service
                      calls and emails. Choosing a destination here updates every workflow that uses
                      that company service. Briefing subscriptions and personal calendars remain
                      separate.
                    </p>
                  </HelpTrigger>
                  <CompanyRequestSettings
                    host={host}
                    focus={focus}
                    onSaved={() => void load.reload()}
                  />
                </Section>
                <WebsiteFormsSection />
                <SignupWorkflowsSection />
              </div>
              {overview.workflows
                .filter(
                  ({ trigger_type, slug }) =>
                    trigger_type !== 'schedule' && slug !== 'voicemail-alerts',
                )
                .map((workflow) => (
                  <WorkflowCard
                    key={workflow.id}
                    workflow={workflow}
                    sources={sources}
                    onChoose={(service) => openDestinationSetup(sources[service], service)}
                    onToggle={async (isOn) => {
                      let is_active: boolean
                      try {
                        is_active = await setWorkflowActive(workflow.id, isOn)
                      } catch (failure) {
                        // Reload, because the change may have been saved despite the error.
                        void load.refresh(() => true).catch(() => false)
                        throw failure
                      }
                      load.change((current) => ({
                        ...current,
                        workflows: current.workflows.map((each) =>
                          each.id === workflow.id ? { ...each, is_active } : each,
                        ),
                      }))
                    }}
                    onEditSubscribers={() => setEditedSlug(workflow.slug)}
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
                  sources={personalSources}
                  onChoose={(service) =>
                    service === 'calendar'
                      ? openProfile()
                      : openDestinationSetup(sources[service], service)
                  }
                  onSend={() => sendBriefingAndReload(kind)}
                  onEditSubscribers={() => setEditedSlug(`${kind}-briefing`)}
                />
              ))}
              <VoicemailAlertsCard
                data={overview.voicemail}
                sources={sources}
                inbox={overview.intake.address}
                onChoose={(service) => openDestinationSetup(sources[service], service)}
                onEditSubscribers={() => setEditedSlug('voicemail-alerts')}
              />
              <aside className="qv-process">
                <h3>Need a custom workflow?</h3>
                <p>Contact the dev team to create industry-specific automations.</p>
                <Button
                  icon="chat"
                  onClick={() => host.closeAndPrefill('I need a custom workflow: ')}
                >
                  Request Custom Workflow
                </Button>
              </aside>
            </>
          )
        }}
      </RecordStates>
      {editedSlug && (
        <WorkflowSubscribersDialog
          slug={editedSlug}
          onClose={() => setEditedSlug(null)}
          onSaved={() => {
            toast('Subscribers updated')
            void load.reload()
          }}
        />
      )}
    </PanelFrame>
  )
}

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
