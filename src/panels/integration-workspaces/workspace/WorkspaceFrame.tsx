import type { ComponentProps, ReactNode } from 'react'
import { ProviderIcon } from '../../../kit/icons/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  ButtonLink,
  IconButton,
  PanelFrame,
  PanelTabs,
  useIsPhone,
  type TabOption,
} from '../../../kit/ui/index.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { ConnectionStatusLine } from './ConnectionStatusLine.tsx'
import './workspace.css'

/** Props of the panels for external services. */
export interface WorkspaceProps extends PanelProps {
  /**
   * Closes the panel and puts the question into the chat input, optionally with the cloud file that
   * it's about.
   */
  onAsk: (text: string, driveFile?: object) => void
  /** Opens the Integrations panel. */
  onSetup: () => void
}

interface WorkspaceFrameProps {
  panel: PanelProps
  title: string
  note: string
  /** Address of the service's own website. */
  websiteUrl: string | null | undefined
  connection: Omit<ComponentProps<typeof ConnectionStatusLine>, 'help'>
  help: ReactNode
  tabs: readonly TabOption[]
  tab: string
  onTab: (tab: string) => void
  tabsDisabled?: boolean
  onAsk: (() => void) | undefined
  onRefresh: (() => void) | undefined
  refreshing: boolean
  /** Shows or hides the settings of the workspace. */
  onSettings: (() => void) | undefined
  isSettingsOpen: boolean
  settingsLabel?: string
  settingsDisabled?: boolean
  private?: boolean
  children: ReactNode
}

/**
 * Panel for the records of an external service, with its tabs, its settings and the status of the
 * connection.
 */
export function WorkspaceFrame(props: WorkspaceFrameProps) {
  const { panel, title, note, websiteUrl, connection, help, tabs, tab, onTab, children } = props
  const { tabsDisabled = false, onAsk, onRefresh, refreshing, private: isPrivate = false } = props
  const { onSettings, isSettingsOpen, settingsDisabled = false } = props
  const { settingsLabel = 'Workspace settings' } = props
  const isPhone = useIsPhone()
  const link = httpsUrlOrNull(websiteUrl)
  const headerButtons = (
    <>
      <ButtonLink
        tone="quiet"
        size="small"
        icon="external"
        className="qv-workspace-way"
        aria-label={`Open ${title}`}
        title={`Open ${title}`}
        href={link}
      >
        <span>Open {title}</span>
      </ButtonLink>
      {onSettings && (
        <IconButton
          icon="settings"
          label={settingsLabel}
          aria-expanded={isSettingsOpen}
          disabled={settingsDisabled}
          onClick={onSettings}
        />
      )}
    </>
  )
  // On phones, the header has no space for its buttons, so show them next to the status of the
  // connection.
  const connectionStatusLine = (
    <ConnectionStatusLine {...connection} help={help} actions={isPhone && headerButtons} />
  )
  return (
    <PanelFrame
      {...panel}
      className="qv-service-workspace"
      icon={<ProviderIcon provider={connection.provider} />}
      title={title}
      note={note}
      label={`${title} workspace`}
      closeLabel={`Close ${title}`}
      refreshLabel={`Refresh ${title}`}
      refreshing={refreshing}
      onRefresh={onRefresh}
      private={isPrivate}
      actions={
        <>
          {onAsk && (
            <Button
              tone="quiet"
              size="small"
              icon="chat"
              className="qv-workspace-way"
              aria-label="Ask Quorvin"
              title="Ask Quorvin"
              onClick={onAsk}
            >
              <span>Ask Quorvin</span>
            </Button>
          )}
          {!isPhone && headerButtons}
        </>
      }
      subheader={
        <>
          {!isPhone && connectionStatusLine}
          <PanelTabs
            label={`${title} views`}
            value={tab}
            onChange={onTab}
            options={tabs}
            disabled={tabsDisabled}
          />
        </>
      }
    >
      {isPhone && connectionStatusLine}
      {children}
    </PanelFrame>
  )
}
