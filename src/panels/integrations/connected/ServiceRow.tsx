/*
 * Shows one connected service as a row whose badges, note and buttons follow from its catalog
 * record and the latest test result. The parent decides which row is unfolded, and the row reports
 * clicks and failed tests through `onUnfold`. The row's own state is just the catalog load for
 * which it last wanted details, so a row that was never unfolded requests none. Progress of tests
 * and disconnections is read from the shared `integrations` object.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Badge, Button, Row, useIsPhone } from '../../../kit/ui/index.ts'
import { mayManage, type Integration } from '../catalogue.ts'
import { asksLater } from '../connect/requests.ts'
import { hasTest } from '../providers.ts'
import { ServiceIcon } from '../ServiceIcon.tsx'
import type { ConnectedViewProps } from './ConnectedView.tsx'
import { defaultDestination, isHealthy, lastVerified, loadDetails } from './details.ts'
import { ServiceDetails } from './ServiceDetails.tsx'

interface ServiceRowProps extends ConnectedViewProps {
  integration: Integration
}

/** A connected service with its status. It expands to show details. */
export function ServiceRow(props: ServiceRowProps) {
  const { integration, integrations, catalogue, unfolded, onUnfold, onAdd, onConnect, onTry } =
    props
  const { key, name, scope, connected_account: account } = integration
  const isUnfolded = unfolded === key
  const test = integrations.testOf(integration)
  const healthy = isHealthy(integration, test)
  const manages = mayManage(integration, integrations.rights)
  const destination = defaultDestination(integration)
  // A failed test doesn't hide the stored time of the last successful check. If that is empty as
  // well, the note says "Not verified yet".
  const verified = test?.isOk ? 'Just now' : lastVerified(integration)
  const phone = useIsPhone()

  // Load the details when the row is first expanded, and again after the catalog has reloaded.
  const [askedAt, setAskedAt] = useState<number | null>(null)
  // Setting state while rendering makes React render again at once, and the condition is false by
  // then, so this doesn't loop. If the catalog's load changes from 1 to 2 while the row is folded,
  // `askedAt` stays 1 and nothing is requested until the row is unfolded again.
  if (isUnfolded && askedAt !== catalogue.load) setAskedAt(catalogue.load)
  const details = useLoad(
    ['integration details', key, catalogue.load],
    (signal) => loadDetails(key, signal),
    { when: askedAt === catalogue.load, keepOld: true },
  )

  const toggle = () => {
    // Unfolding the row again retries a failed load; folding it doesn't.
    if (!isUnfolded && details.error) void details.reload()
    onUnfold(isUnfolded ? null : key)
  }
  // Only a result of exactly `false` unfolds the row. This calls `onUnfold` directly because
  // `toggle` would fold a row that is already open.
  const runTest = async () => {
    // The details explain why the test failed.
    if ((await integrations.test(integration)) === false) onUnfold(key)
  }
  // Jira's button depends on the right to manage and also appears while the connection is healthy,
  // to update the token. For other services, it appears only if the connection is unhealthy.
  const isJira = key === 'jira'
  const showsActions = !phone || isUnfolded

  return (
    <Row
      data-qv-record={`integration ${key}`}
      className="qv-connected-service"
      lead={<ServiceIcon integration={integration} />}
      title={
        <>
          {name}{' '}
          <Badge tone={healthy ? 'success' : 'error'}>
            {healthy ? 'Connected' : 'Needs attention'}
          </Badge>{' '}
          <Badge>{scope === 'company' ? 'Company' : 'Personal'}</Badge>
        </>
      }
      note={[
        account || 'Connected account',
        destination && `Default: ${destination}`,
        verified ? `Last verified: ${verified}` : 'Not verified yet',
      ]
        .filter(Boolean)
        .join(' · ')}
      onOpen={toggle}
      unfolds
      folded={!isUnfolded}
      below={
        askedAt !== null && (
          <ServiceDetails
            integration={integration}
            role={catalogue.role}
            test={test}
            isHealthy={healthy}
            details={details}
            onTry={onTry}
          />
        )
      }
      actions={
        showsActions && (
          <>
            {hasTest(key) && (
              <Button
                tone="quiet"
                size="small"
                busy={integrations.isTesting(integration)}
                onClick={() => void runTest()}
              >
                {integrations.isTesting(integration) ? 'Testing…' : 'Test'}
              </Button>
            )}
            {isJira
              ? manages && (
                  <Button tone="quiet" size="small" onClick={() => onConnect(integration)}>
                    {healthy ? 'Update token' : 'Reconnect'}
                  </Button>
                )
              : !healthy && (
                  <Button tone="quiet" size="small" onClick={() => onAdd(integration)}>
                    Manage connection
                  </Button>
                )}
            {manages && (
              <Button
                tone="danger"
                size="small"
                busy={integrations.isDisconnecting(integration)}
                leaves={!asksLater(integration)}
                onClick={() => integrations.disconnect(integration)}
              >
                {integrations.isDisconnecting(integration) ? 'Disconnecting…' : 'Disconnect'}
              </Button>
            )}
          </>
        )
      }
    />
  )
}
