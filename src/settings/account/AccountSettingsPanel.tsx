import { useState } from 'react'
import { usePanelAdapter, usePanelTabRequests } from '../../kit/context/index.ts'
import { useLoad } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { PanelFrame, PanelTabs, RecordOrStatus } from '../../kit/ui/index.ts'
import type { PersonaProfile } from '../../lib/session.ts'
import { loadAccountSettings } from './accountRequests.ts'
import { OwnerSettings } from './OwnerSettings.tsx'
import { NonOwnerSettingsView } from './NonOwnerSettingsView.tsx'
import { ACCOUNT_SETTINGS_TABS, parseSettingsTab } from './tabs.ts'
import './account-settings.css'

export interface AccountSettingsPanelProps extends PanelProps {
  initialTab: string | null
  /** Called with the selected persona after it was saved. */
  onPersonaSaved: (profile: PersonaProfile) => void
  onChatAvatarPreferenceSaved: (isShown: boolean) => void
  /** Called after a new logo or name was saved, because the top of the app displays them. */
  onBrandSaved: (brand: { logoUrl?: string; displayName?: string }) => void
  /** Opens the Memory Manager. Undefined if the user has no access to it. */
  onOpenMemory?: () => void
}

/** Settings of the whole account, which only its owner can change. */
export default function AccountSettingsPanel(props: AccountSettingsPanelProps) {
  const { isOpen, onClose, inPanel, backLabel, onBack, initialTab } = props
  const record = useLoad(['account settings'], loadAccountSettings)
  const [tab, setTab] = useSelectedSettingsTab(isOpen, initialTab)
  const [scrollPositions] = useState(() => new Map<string, number>())
  usePanelAdapter({ view: tab, loading: record.loading })
  usePanelTabRequests('system_settings', isOpen, (requestedTab) =>
    setTab(parseSettingsTab(requestedTab)),
  )
  return (
    <PanelFrame
      isOpen={isOpen}
      inPanel={inPanel ?? true}
      onClose={onClose}
      backLabel={backLabel}
      onBack={onBack}
      closeLabel="Close"
      icon="settings"
      title="System Settings"
      note="AI persona, knowledge, appearance, and client access"
      toolGroup="settings"
      scrollKey={tab}
      scrollPositions={scrollPositions}
      subheader={
        record.data?.settings && (
          <PanelTabs
            label="Settings section"
            value={tab}
            onChange={setTab}
            options={ACCOUNT_SETTINGS_TABS}
          />
        )
      }
    >
      <RecordOrStatus loadState={record} shape="cards">
        {(data) =>
          data.settings ? (
            <OwnerSettings
              {...props}
              record={data}
              settings={data.settings}
              changeRecord={record.setData}
              tab={tab}
            />
          ) : (
            <NonOwnerSettingsView record={data} changeRecord={record.setData} />
          )
        }
      </RecordOrStatus>
    </PanelFrame>
  )
}

/**
 * Returns the selected tab and its setter. Opening the panel again resets the tab to `initialTab`.
 */
function useSelectedSettingsTab(isOpen: boolean, initialTab: string | null) {
  const [tab, setTab] = useState(() => parseSettingsTab(initialTab))
  const [previousProps, setPreviousProps] = useState({ isOpen, initialTab })
  if (previousProps.isOpen !== isOpen || previousProps.initialTab !== initialTab) {
    setPreviousProps({ isOpen, initialTab })
    if (isOpen) setTab(parseSettingsTab(initialTab))
  }
  return [tab, setTab] as const
}
