import { ChevronRight } from 'lucide-react'
import type { OwnHost, SectionFocus } from '../../../kit/panels/index.ts'
import {
  Button,
  HelpTrigger,
  HintText,
  Notice,
  RecordOrStatus,
  Section,
} from '../../../kit/ui/index.ts'
import { createPriorityWatchSettingsOpener, getWorkflowsOpenerForAdmins } from '../panelOpeners.ts'
import { useServiceRequestSettings } from '../useServiceRequestSettings.ts'
import { BusinessHours } from './BusinessHours.tsx'
import { PhoneAgentSettings } from './PhoneAgentSettings.tsx'
import { PhoneReception } from './reception/PhoneReception.tsx'
import './setup.css'

interface SettingsTabProps {
  host: OwnHost<'service_requests'>
  focus: SectionFocus | null
}

/** Settings for phone reception, the assistant's number, business hours and destinations. */
export default function SettingsTab({ host, focus }: SettingsTabProps) {
  const settings = useServiceRequestSettings()
  const openWorkflows = getWorkflowsOpenerForAdmins(host)
  /** When a link leads to the section, the signal changes, which expands the section. */
  const getOpenSignal = (section: string) =>
    focus?.section === section ? focus.revision : undefined
  return (
    <RecordOrStatus loadState={settings.load}>
      {({ reception, phone_agent }) => (
        <>
          {settings.warning && (
            <Notice tone="warning" onRetry={() => void settings.refreshOrWarn()}>
              {settings.warning}
            </Notice>
          )}
          <div className="qv-service-way">
            <Button icon="bell" onClick={createPriorityWatchSettingsOpener(host)}>
              Priority Watch: calls & messages
            </Button>
            <HintText>
              Choose the people you want to hear about first, by email, phone, or both.
            </HintText>
          </div>
          <Section
            title="Phone reception"
            icon="person"
            collapsible="phone"
            toolGroup="comm"
            openSignal={getOpenSignal('reception')}
          >
            <PhoneReception settings={settings} isFocused={focus?.section === 'reception'} />
          </Section>
          <Section
            title="Phone Agent"
            icon="phone"
            collapsible="phone"
            toolGroup="comm"
            openSignal={getOpenSignal('phone')}
          >
            <PhoneAgentSettings
              agent={phone_agent}
              settings={settings}
              isFocused={focus?.section === 'phone'}
            />
          </Section>
          {openWorkflows && (
            <Section
              title="Automatic Workflow settings"
              icon="settings"
              collapsible="phone"
              toolGroup="comm"
            >
              <div className="qv-service-way">
                <Button onClick={() => openWorkflows('reception')}>
                  Open Automatic Workflows
                  <ChevronRight aria-hidden="true" />
                </Button>
                <HelpTrigger variant="assistant-help" title="Automatic Workflow settings">
                  <p>
                    Set notification recipients, daily reminders, and the shared company CRM,
                    calendar and support destinations in Automatic Workflows. Phone numbers and live
                    transfers stay here.
                  </p>
                </HelpTrigger>
              </div>
            </Section>
          )}
          {reception.can_manage && (
            <Section
              title="Availability Schedule"
              icon="clock"
              collapsible="phone"
              toolGroup="comm"
            >
              <BusinessHours settings={settings} />
            </Section>
          )}
        </>
      )}
    </RecordOrStatus>
  )
}
