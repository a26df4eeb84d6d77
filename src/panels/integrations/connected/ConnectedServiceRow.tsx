/*
 * Shows one connected service as an expandable row with its health, its last check and the actions
 * the user may take. The parent holds the expanded key, and the shared integrations state holds
 * test results and running disconnections, so the row itself only remembers what it has requested.
 * Expanding the row starts loading its details, which are then passed down together with the test
 * result. A failed connection test expands the row as well.
 */
import { useState } from 'react'
import { useHasEverBeenTrue, useLoad } from '../../../kit/data/index.ts'
import { Badge, Button, Row, useIsPhone } from '../../../kit/ui/index.ts'
import { canManage, type Integration } from '../catalogue.ts'
import { needsTwoStepDisconnect } from '../connect/disconnect.ts'
import { canTestConnection } from '../providers.ts'
import { ServiceIcon } from '../ServiceIcon.tsx'
import type { ConnectedViewProps } from './ConnectedIntegrations.tsx'
import {
  getDefaultWorkspaceOrLocationName,
  isIntegrationHealthy,
  formatLastCheckTime,
  loadIntegrationDetails,
} from './details.ts'
import { ConnectedServiceDetails } from './ConnectedServiceDetails.tsx'

interface ServiceRowProps extends ConnectedViewProps {
  integration: Integration
}

/** A connected service with its status. It expands to show details. */
export function ConnectedServiceRow(props: ServiceRowProps) {
  const { integration, integrationsState, catalogue, expandedKey, onExpand } = props
  const { onOpenAddView, onConnect, onTry } = props
  const { key, name, scope, connected_account: account } = integration
  // Derived from the parent's key and not stored here, so the row also collapses when another one
  // is expanded.
  const isExpanded = expandedKey === key
  const testResult = integrationsState.connectionTests.getResult(integration)
  // Takes the test result into account along with the stored integration, so the badge can change
  // after a test without a reload of the catalogue.
  const isConnectionHealthy = isIntegrationHealthy(integration, testResult)
  // Guards the Jira token button and "Disconnect". Testing and "Manage connection" are offered
  // without it.
  const canManageConnection = canManage(integration, integrationsState.permissions)
  const destination = getDefaultWorkspaceOrLocationName(integration)
  // A failed test doesn't count as a verification, so the stored time stays visible next to the
  // "Needs attention" badge.
  const lastVerifiedText = testResult?.isOk ? 'Just now' : formatLastCheckTime(integration)
  const phone = useIsPhone()

  // Keeps the details mounted after the row is collapsed, so their state survives. Before the
  // first expansion they aren't rendered, which avoids loading example prompts for rows nobody
  // opens.
  const hasBeenExpanded = useHasEverBeenTrue(isExpanded)
  const details = useDetailsOnceExpanded(key, isExpanded, catalogue.loadNumber)
  const toggleDetails = () => {
    // Expanding again after a failed load is a new attempt. Collapsing never triggers one, because
    // `isExpanded` is still true at that point.
    if (!isExpanded && details.error) void details.reload()
    onExpand(isExpanded ? null : key)
  }
  // The comparison with `false` is strict, so an outcome such as `undefined` leaves the row as it
  // is. `onExpand(key)` is used instead of `toggleDetails`, which would collapse a row that is
  // already open.
  const testIntegrationAndShowFailure = async () => {
    // If the connection test fails, expand the details, which explain why.
    if ((await integrationsState.connectionTests.testIntegration(integration)) === false)
      onExpand(key)
  }
  // A new Jira token is entered in a dialog. Other services are reconnected in the tab "Add
  // Integrations."
  const isJira = key === 'jira'
  // On a phone, the buttons appear only while the row is expanded. On wider screens they are
  // always there.
  const showsActions = !phone || isExpanded

  // An unhealthy Jira connection gets "Reconnect" if the user may manage it, and any other
  // unhealthy service gets "Manage connection". `hidesRow` is off for a two-step disconnect, where
  // the user is asked only after a first request and can still cancel.
  return (
    <Row
      data-qv-record={`integration ${key}`}
      className="qv-connected-service"
      startContent={<ServiceIcon integration={integration} />}
      title={
        <>
          {name}{' '}
          <Badge tone={isConnectionHealthy ? 'success' : 'error'}>
            {isConnectionHealthy ? 'Connected' : 'Needs attention'}
          </Badge>{' '}
          <Badge>{scope === 'company' ? 'Company' : 'Personal'}</Badge>
        </>
      }
      note={[
        account || 'Connected account',
        destination && `Default: ${destination}`,
        lastVerifiedText ? `Last verified: ${lastVerifiedText}` : 'Not verified yet',
      ]
        .filter(Boolean)
        .join(' · ')}
      onOpen={toggleDetails}
      isExpandable
      isCollapsed={!isExpanded}
      below={
        hasBeenExpanded && (
          <ConnectedServiceDetails
            integration={integration}
            role={catalogue.role}
            testResult={testResult}
            isHealthy={isConnectionHealthy}
            details={details}
            onTry={onTry}
          />
        )
      }
      actions={
        showsActions && (
          <>
            {canTestConnection(key) && (
              <Button
                tone="quiet"
                size="small"
                busy={integrationsState.connectionTests.isRunning(integration)}
                onClick={() => void testIntegrationAndShowFailure()}
              >
                {integrationsState.connectionTests.isRunning(integration) ? 'Testing…' : 'Test'}
              </Button>
            )}
            {isJira && canManageConnection && (
              <Button tone="quiet" size="small" onClick={() => onConnect(integration)}>
                {isConnectionHealthy ? 'Update token' : 'Reconnect'}
              </Button>
            )}
            {!isJira && !isConnectionHealthy && (
              <Button tone="quiet" size="small" onClick={() => onOpenAddView(integration)}>
                Manage connection
              </Button>
            )}
            {canManageConnection && (
              <Button
                tone="danger"
                size="small"
                busy={integrationsState.isDisconnecting(integration)}
                hidesRow={!needsTwoStepDisconnect(integration)}
                onClick={() => integrationsState.disconnect(integration)}
              >
                {integrationsState.isDisconnecting(integration) ? 'Disconnecting…' : 'Disconnect'}
              </Button>
            )}
          </>
        )
      }
    />
  )
}

/** Loads the details when the row is first expanded, and again after the catalog has reloaded. */
function useDetailsOnceExpanded(key: string, isExpanded: boolean, catalogueLoadNumber: number) {
  /** Number of the catalog's load for which the details were last requested. */
  const [requestedLoadNumber, setRequestedLoadNumber] = useState<number | null>(null)
  // Suppose the catalogue has load number 3. On the first expansion the stored number is `null`,
  // so it is set to 3 and the next render enables the load. If the catalogue reloads as number 4,
  // an expanded row requests its details again at once, and a collapsed row waits until it is
  // expanded. The check for `isRequested` below also stops the state change from repeating on
  // every render.
  const isRequested = requestedLoadNumber === catalogueLoadNumber
  // React allows conditional state changes during rendering, and renders again immediately.
  if (isExpanded && !isRequested) setRequestedLoadNumber(catalogueLoadNumber)
  // The load number is part of the load key, so a reloaded catalogue leads to a new load instead
  // of reusing the earlier details. `keepPreviousData` is set so that the earlier details can stay
  // visible meanwhile.
  return useLoad(
    ['integration details', key, catalogueLoadNumber],
    (signal) => loadIntegrationDetails(key, signal),
    { enabled: isRequested, keepPreviousData: true },
  )
}
