import { useState } from 'react'
import type { OwnHost, SectionFocus } from '../../../kit/panels/index.ts'
import { Section } from '../../../kit/ui/index.ts'
import type { DestinationKind } from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'
import { createIntegrationsOpener } from '../panelOpeners.ts'
import { JobNimbusSettings } from './destinations/JobNimbusSettings.tsx'
import { DestinationBlock, type PickedProvider } from './destinations/DestinationBlock.tsx'
import { NotificationSettings } from './reception/NotificationSettings.tsx'

interface CompanySectionsProps {
  settings: Settings
  host: OwnHost
  focus: SectionFocus | null
  /**
   * Key of the settings section that is visible. The other sections stay mounted to keep their
   * input.
   */
  visibleSection: string
}

const KINDS = [
  { kind: 'calendar', title: 'Calendar', icon: 'calendar' },
  { kind: 'ticketing', title: 'Support destination', icon: 'clipboard' },
  { kind: 'crm', title: 'CRM', icon: 'person' },
] as const satisfies { kind: DestinationKind; title: string; icon: string }[]

/**
 * Company-wide settings for service requests: who is notified of them, and which calendar, support
 * tool and CRM they are copied to.
 */
export function ServiceRequestSetupSections({
  settings,
  host,
  focus,
  visibleSection,
}: CompanySectionsProps) {
  const [pickedProvider, setPickedProvider] = useState<PickedProvider | null>(null)
  /** When a link leads to the section, the signal changes, which expands the section. */
  const getOpenSignal = (section: string) =>
    focus?.section === section ? focus.revision : undefined
  const canManage = settings.data?.reception.can_manage !== false
  return (
    <>
      <div hidden={visibleSection !== 'reception'}>
        <Section
          title="Call and email notifications"
          icon="bell"
          collapsible="phone"
          toolGroup="comm"
          openSignal={getOpenSignal('reception')}
        >
          <NotificationSettings settings={settings} isFocused={focus?.section === 'reception'} />
        </Section>
      </div>
      {KINDS.map(({ kind, title, icon }) => (
        <div key={kind} hidden={visibleSection !== kind}>
          <Section
            title={title}
            icon={icon}
            collapsible="phone"
            toolGroup="comm"
            openSignal={getOpenSignal(kind)}
          >
            {kind === 'calendar' && !canManage ? (
              <p>
                The tenant owner or a delegated reception administrator selects the company
                calendar.
              </p>
            ) : (
              <DestinationBlock
                kind={kind}
                title={title}
                settings={settings}
                onConnect={createIntegrationsOpener(host)}
                pickedProvider={pickedProvider?.kind === kind ? pickedProvider : null}
                onPick={setPickedProvider}
                // Only close the picker that this response belongs to, because the user may have
                // opened another one since.
                onPickerClose={(closedPicker) =>
                  setPickedProvider((currentPicker) =>
                    currentPicker === closedPicker ? null : currentPicker,
                  )
                }
              />
            )}
            {kind === 'crm' && <JobNimbusSettings settings={settings} />}
          </Section>
        </div>
      ))}
    </>
  )
}
