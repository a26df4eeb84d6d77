/*
 * Builds the two short texts about a connection: its status and the time of its last check. A
 * sample view gets fixed texts before any connection data is looked at. Otherwise the status
 * depends on whether an account is selected, while the check text depends only on the connection.
 */
import { formatDateTimeOrMissing } from './dates.ts'
import { isFirstRefreshRunning } from './records.ts'
import type { Connection } from './useConnection.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

/**
 * Returns the texts above the records that describe the connection. `isReady` means that the user
 * has selected an account.
 */
export function getConnectionTexts(workspace: Workspace, title: string, isReady: boolean) {
  if (workspace.view.isSample)
    return {
      statusText: 'Sample preview · not connected · Sample construction company',
      checkedText: 'Screen review only',
    }
  return {
    statusText: isReady ? getStatusText(workspace, title) : 'Choose a connection',
    checkedText: getLastCheckText(workspace.connection),
  }
}

function getStatusText({ connection, snapshotLoad }: Workspace, title: string) {
  if (!connection) return snapshotLoad.loading ? 'Checking connection…' : 'Connection not checked'
  if (!connection.connected) return `${title} · not connected`
  // An empty label falls back to the account id, and if that is empty too, the next line shows the
  // title.
  const accountName = connection.connection_label || connection.account_id
  return `Connection saved · ${accountName || title}`
}

function getLastCheckText(connection: Connection | undefined): string | null {
  if (!connection || isFirstRefreshRunning(connection)) return null
  const { connected, synced_at: checkedAt } = connection
  // A disconnected account that was never synced gets no text.
  return connected || checkedAt ? `Checked ${formatDateTimeOrMissing(checkedAt)}` : null
}
