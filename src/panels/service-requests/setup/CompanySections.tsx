import { useState } from 'react'
import type { OwnHost, SectionFocus } from '../../../kit/panels/index.ts'
import { Section } from '../../../kit/ui/index.ts'
import type { DestinationKind } from '../settings.ts'
import type { Settings } from '../useSettings.ts'
import { opensIntegrations } from '../opensPanels.ts'
import { CrmExtras } from './destinations/CrmExtras.tsx'
import { DestinationBlock, type Picked } from './destinations/DestinationBlock.tsx'
import { Notifications } from './reception/Notifications.tsx'

interface CompanySectionsProps {
  settings: Settings
  host: OwnHost
  focus: SectionFocus | null
  /** The visible section. The others stay mounted to keep their input. */
  shown: string
}

const KINDS: { kind: DestinationKind; title: string }[] = [
  { kind: 'calendar', title: 'Calendar' },
  { kind: 'ticketing', title: 'Support destination' },
  { kind: 'crm', title: 'CRM' },
]

/** Company-wide settings: who is notified of requests, and where they are copied to. */
export function CompanySections({ settings, host, focus, shown }: CompanySectionsProps) {
  const [picked, setPicked] = useState<Picked | null>(null)
  const requestOf = (section: string) => (focus?.section === section ? focus.revision : undefined)
  const isManaged = settings.data?.reception.can_manage !== false
  return (
    <>
      <div hidden={shown !== 'reception'}>
        <Section
          title="Call and email notifications"
          icon="bell"
          folds="phone"
          family="comm"
          openRequest={requestOf('reception')}
        >
          <Notifications settings={settings} isFocused={requestOf('reception') !== undefined} />
        </Section>
      </div>
      {KINDS.map(({ kind, title }) => (
        <div key={kind} hidden={shown !== kind}>
          <Section
            title={title}
            icon={kind === 'calendar' ? 'calendar' : kind === 'crm' ? 'person' : 'clipboard'}
            folds="phone"
            family="comm"
            openRequest={requestOf(kind)}
          >
            {kind === 'calendar' && !isManaged ? (
              <p>
                The tenant owner or a delegated reception administrator selects the company
                calendar.
              </p>
            ) : (
              <DestinationBlock
                kind={kind}
                title={title}
                settings={settings}
                onConnect={opensIntegrations(host)}
                picked={picked?.kind === kind ? picked : null}
                onPick={setPicked}
                // Only close the picker that this response belongs to.
                onPicked={(done) => setPicked((now) => (now === done ? null : now))}
              />
            )}
            {kind === 'crm' && <CrmExtras settings={settings} />}
          </Section>
        </div>
      ))}
    </>
  )
}
