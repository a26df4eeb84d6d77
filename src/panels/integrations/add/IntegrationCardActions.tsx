/*
 * Chooses the buttons on a service's card. `IntegrationCardActions` checks in a fixed order:
 * missing permission, a required access request, no direct connection, and finally whether the
 * service is connected. It then shows either one connect button or the set of actions for an
 * existing connection. The buttons don't change the record themselves; they call
 * `integrationsState` or open a dialog through `onOpenDialog`.
 */
import { IconForTextSymbol } from '../../../kit/icons/index.ts'
import { useFlashMessage } from '../../../kit/data/index.ts'
import { alertUser, Button, HintText } from '../../../kit/ui/index.ts'
import { isIntegrationConnected } from '../catalogue.ts'
import { canTestConnection, getConnectionMethod } from '../providers.ts'
import type { IntegrationCardProps } from './IntegrationCard.tsx'

interface CardActionsProps extends IntegrationCardProps {
  /** Whether the service can be connected without requesting access from the provider first. */
  canConnectDirectly: boolean
  /**
   * Decided by the parent for this one service: finance services depend on the finance permission,
   * others on the connect level or the administrator role.
   */
  canManage: boolean
}

/** The buttons for a service, depending on its status and the user's permissions. */
export function IntegrationCardActions(props: CardActionsProps) {
  const { integration, integrationsState, canConnectDirectly, canManage, onOpenDialog } = props
  if (!canManage) {
    // Only show this hint to users who aren't administrators. Administrators without finance
    // permissions see a hint below the cards instead.
    const needsAdministrator =
      canConnectDirectly &&
      !isIntegrationConnected(integration) &&
      !integrationsState.permissions.isAdmin
    // If the hint doesn't apply, this returns `false`, for which React renders nothing.
    return needsAdministrator && <HintText>Ask an administrator to connect it.</HintText>
  }
  // This comes before the two checks below, so a requestable service shows only the request
  // button, even if it is already connected or can't be connected directly.
  if (integration.requestable)
    return (
      <Button
        tone="primary"
        size="small"
        onClick={() => onOpenDialog({ kind: 'request', integration })}
      >
        {integration.request_cta || 'Request access review'}
      </Button>
    )
  // Services that are coming soon or need the provider's approval, but can't be requested here,
  // end up without a button.
  if (!canConnectDirectly) return null
  // The status `error` doesn't count as connected. Such a service gets the connect button again
  // and none of the actions below, including "Disconnect".
  return isIntegrationConnected(integration) ? (
    <ConnectedIntegrationActions {...props} />
  ) : (
    <ConnectIntegrationButton {...props} />
  )
}

function ConnectIntegrationButton({
  integration,
  integrationsState,
  onOpenDialog,
}: IntegrationCardProps) {
  // The properties of `method` decide what a click does: with `path` the user signs in there, with
  // `message` they only see that text, and with neither the connect dialog opens. `path` is tested
  // first, so it wins if both exist.
  const method = getConnectionMethod(integration)
  const startIntegrationConnection = () => {
    if ('path' in method) integrationsState.signIn(method.path, integration)
    else if ('message' in method) alertUser(method.message)
    else onOpenDialog({ kind: 'connect', integration })
  }
  return (
    <Button
      tone={method.isQuiet ? 'secondary' : 'primary'}
      size="small"
      onClick={startIntegrationConnection}
    >
      {method.label}
    </Button>
  )
}

/**
 * Labels and addresses of the pages on which the user selects files or a folder in Google Drive.
 * These pages link back to the app.
 */
const DRIVE_PICKER_PAGES = [
  ['Add Files', '/settings/integrations/google-drive/pick-files'],
  ['Change Folder', '/settings/integrations/google-drive/pick-folder'],
] as const

/**
 * Testing depends on `canTestConnection`, the middle buttons on the service's key, and
 * "Disconnect" is there for each connected service. A new service therefore needs a branch here
 * only if it has actions of its own.
 */
function ConnectedIntegrationActions(props: IntegrationCardProps) {
  const { integration, integrationsState, onOpenDialog, onOpenInbox } = props
  const { key } = integration
  // Reauthorizing QuickBooks or Square and setting up PayPal webhooks reuse the dialog for
  // connecting, so that dialog also has to handle services that are already connected.
  const openConnectDialog = () => onOpenDialog({ kind: 'connect', integration })
  const isDisconnecting = integrationsState.isDisconnecting(integration)
  return (
    <>
      {canTestConnection(key) && <TestConnectionButton {...props} />}
      {key === 'google_drive' &&
        DRIVE_PICKER_PAGES.map(([label, path]) => (
          <Button
            key={path}
            size="small"
            onClick={() => integrationsState.signIn(path, integration)}
          >
            {label}
          </Button>
        ))}
      {(key === 'quickbooks' || key === 'square') && (
        <Button size="small" onClick={openConnectDialog}>
          Reauthorize
        </Button>
      )}
      {key === 'paypal' && (
        <>
          <Button
            size="small"
            busy={integrationsState.isCheckingPayPal}
            onClick={integrationsState.checkPayPal}
          >
            {integrationsState.isCheckingPayPal ? 'Checking…' : 'Check permissions'}
          </Button>
          <Button size="small" onClick={openConnectDialog}>
            Webhook setup
          </Button>
        </>
      )}
      {(key === 'gmail' || key === 'outlook_email') && (
        <Button size="small" onClick={onOpenInbox}>
          Activate as Inbox <IconForTextSymbol sign="→" />
        </Button>
      )}
      <Button
        tone="danger"
        size="small"
        busy={isDisconnecting}
        onClick={() => integrationsState.disconnect(integration)}
      >
        Disconnect
      </Button>
    </>
  )
}

function TestConnectionButton({ integration, integrationsState }: IntegrationCardProps) {
  const [resultSign, flash] = useFlashMessage(1500)
  const testIntegrationAndShowResult = async () => {
    // A result of `null` is neither success nor failure, so no sign appears. Testing `isOk` for
    // truthiness alone would show it as "✗".
    const isOk = await integrationsState.connectionTests.testIntegration(integration)
    if (isOk !== null) flash(isOk ? '✓' : '✗')
  }
  return (
    <Button
      size="small"
      busy={integrationsState.connectionTests.isRunning(integration)}
      onClick={() => void testIntegrationAndShowResult()}
    >
      Test {resultSign && <IconForTextSymbol sign={resultSign} />}
    </Button>
  )
}
