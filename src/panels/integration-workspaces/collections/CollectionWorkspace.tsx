import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { SelectMenu, ErrorNotices, Notice, Skeleton } from '../../../kit/ui/index.ts'
import { flag, list, object, text, textId, type Read } from '../../../lib/read.ts'
import { NotConnected } from '../workspace/NotConnected.tsx'
import { buildWorkspaceApiClient } from '../workspace/requests.ts'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import { useRememberedView } from '../workspace/useRememberedView.ts'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getCollectionWorkspaceConfig } from './getCollectionWorkspaceConfig.ts'
import type { CollectionProvider } from './services.ts'

interface CollectionWorkspaceProps extends WorkspaceProps {
  provider: CollectionProvider
}

/**
 * The connected accounts among which the user can choose. If `preview` is true, no account can be
 * connected yet, and the panel shows sample data.
 */
const readOptions = object({
  preview: flag,
  connections: list(object({ id: textId, name: text })),
  selected_connection: text,
})
type WorkspaceOptions = Read<typeof readOptions>

/**
 * Panel with the saved records of a connected OneDrive, GitHub or Procore account. The records load
 * as soon as the selected account is known.
 */
export default function CollectionWorkspace(props: CollectionWorkspaceProps) {
  const { provider, ...rest } = props
  const { onSetup } = rest
  const [config] = useState(() => getCollectionWorkspaceConfig(provider))
  const [requests] = useState(() => buildWorkspaceApiClient(provider))
  const options = useLoad(['workspace options', provider], (signal) =>
    requests.loadOptions(readOptions, signal),
  )
  const [, rememberViewId] = useRememberedView(provider, config.defaultView.id)
  const action = useActionRunner()
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  /**
   * The account that the user has selected. `changeCount` increases with each selection, which
   * remounts the workspace below.
   */
  const [selectedAccount, setSelectedAccount] = useState({ id: '', changeCount: 0 })

  const accountId = selectedAccount.id || getDefaultAccountId(options.data)
  const needsAccount = provider === 'onedrive'
  const isReady = options.data !== undefined && (!needsAccount || accountId !== '')

  const selectAccount = (id: string) =>
    action.run('connection', async () => {
      await requests.chooseConnection(id)
      // Start at the top level of the new account, because the view that was opened last only
      // exists in the previous one.
      rememberViewId(config.defaultView.id)
      setSelectedAccount(({ changeCount }) => ({ id, changeCount: changeCount + 1 }))
    })

  return (
    <RecordsWorkspace
      {...rest}
      key={selectedAccount.changeCount}
      config={config}
      isReady={isReady}
      isAccountChanging={action.busy}
      accountId={accountId}
      isSample={options.data?.preview ?? false}
      renderAboveRecords={(isOpeningView) => (
        <>
          <ErrorNotices loadState={options} actionRunner={action} />
          {options.loading && <Skeleton />}
          {options.data?.preview && (
            <Notice>
              Preview · Sample project: Riverside Office Renovation. Live actions and scheduled
              updates are disabled.
            </Notice>
          )}
          {needsAccount && options.data && (
            <OneDriveAccountSelect
              accounts={options.data.connections}
              value={accountId}
              disabled={action.busy || isOpeningView}
              onChange={(id) => confirmLeave(() => void selectAccount(id))}
              onSetup={onSetup}
            />
          )}
        </>
      )}
    />
  )
}

/** Returns the account that is used until the user selects one, or '' if they have to. */
function getDefaultAccountId(options: WorkspaceOptions | undefined): string {
  if (!options) return ''
  const { selected_connection, connections } = options
  if (selected_connection) return selected_connection
  return connections.length === 1 ? (connections[0]?.id ?? '') : ''
}

interface AccountSelectProps {
  accounts: WorkspaceOptions['connections']
  value: string
  disabled: boolean
  onChange: (id: string) => void
  /** Opens the settings in which the user can connect an account. */
  onSetup: WorkspaceProps['onSetup']
}

function OneDriveAccountSelect(props: AccountSelectProps) {
  const { accounts, value, disabled, onChange, onSetup } = props
  if (accounts.length === 0)
    return (
      <NotConnected
        title="Connect Microsoft with OneDrive file access in Integration Setup."
        onSetup={onSetup}
      />
    )
  return (
    <div className="qv-workspace-account">
      <span>Account</span>
      <SelectMenu
        hideLabel
        label="OneDrive account"
        value={value}
        disabled={disabled}
        options={[
          { value: '', label: 'Choose Microsoft account', disabled: true },
          ...accounts.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={onChange}
      />
    </div>
  )
}
