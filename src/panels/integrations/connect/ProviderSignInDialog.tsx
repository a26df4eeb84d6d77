/*
 * Describes what a connection allows and then hands over to the provider's own sign-in, so no keys
 * are entered here. The wording comes from SIGN_IN_TEXTS, looked up by provider. Both ways to
 * start, the main button and the one in the operator section, lead to startProviderSignIn, which
 * closes the dialog and gives the caller an address to open. They differ in the environment: the
 * main button uses production, while operators can choose.
 */
import { useState } from 'react'
import {
  Button,
  DialogFooter,
  HintText,
  ModalDialog,
  Notice,
  RadioField,
  Section,
  SupportCallout,
} from '../../../kit/ui/index.ts'
import { addQueryToPath } from '../../../lib/http.ts'
import type { Environment, Integration } from '../catalogue.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import { CopyableAddress } from './CopyableAddress.tsx'
import { SIGN_IN_TEXTS, type SignInProvider } from './signInTexts.ts'

interface SignInDialogProps extends ConnectDialogProps {
  provider: SignInProvider
}

/**
 * Explains what Quorvin will and won't do with the account before the user signs in with the
 * provider.
 */
export function ProviderSignInDialog(props: SignInDialogProps) {
  const { provider, integration, isOperator, onSignIn, onClose } = props
  const texts = SIGN_IN_TEXTS[provider]
  // The environment is a parameter rather than shared state, so a choice made in the developer
  // settings has no effect on the main button.
  const startProviderSignIn = (environment: Environment) => {
    // Closing comes first, and nothing is awaited afterwards. Whatever happens during sign-in is
    // therefore up to the caller, as this dialog can no longer show an error.
    onClose()
    // The return path has a query of its own and is nested in another one, so it has to be added
    // as a single value, not by joining strings. For Square in the sandbox, the path is
    // /integrations/square/connect with environment=sandbox and this return path.
    const query = { environment, return_path: '/v2/chat?openIntegrations=1' }
    onSignIn(addQueryToPath(`/integrations/${provider}/connect`, query), integration)
  }
  return (
    <ModalDialog title={texts.title} closesBy="buttons" onClose={onClose}>
      <div className="qv-connect-words">
        {/* Focus this text first. Otherwise, the focus would start on the support phone number, and
            Enter would call it. */}
        <p tabIndex={-1} data-qv-focus-first="">
          {texts.introduction}
        </p>
        <p>
          <strong>What Quorvin can do:</strong> {texts.capabilities}
        </p>
        <p>
          <strong>What it won't do without you:</strong> {texts.approvals}
        </p>
        {isOperator && (
          <DeveloperSettings
            provider={provider}
            integration={integration}
            onConnect={startProviderSignIn}
          />
        )}
        <SupportCallout />
      </div>
      <DialogFooter>
        <Button onClick={onClose}>Cancel</Button>
        <Button tone="primary" onClick={() => startProviderSignIn('production')}>
          {texts.connect}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * Takes a callback instead of building the address itself, so that both buttons share the same
 * closing and sign-in steps.
 */
interface DeveloperSettingsProps {
  provider: SignInProvider
  integration: Integration
  onConnect: (environment: Environment) => void
}

function DeveloperSettings({ provider, integration, onConnect }: DeveloperSettingsProps) {
  const texts = SIGN_IN_TEXTS[provider]
  // A missing or empty environment counts as sandbox, so operators start with the test system
  // unless a connection says otherwise. Any other non-empty value selects production. PayPal's
  // setup has the opposite default: there, everything but 'sandbox' becomes production.
  const [environment, setEnvironment] = useState<Environment>(
    (integration.connection_environment || 'sandbox') === 'sandbox' ? 'sandbox' : 'production',
  )
  // Our service only sends a redirect address for QuickBooks, not for Square.
  const redirect = integration.oauth_redirect_uris[environment]
  // Choosing an environment only changes local state: the redirect address and the production
  // notice follow it at once, but sign-in waits for the button at the bottom.
  return (
    <Section title="Developer settings">
      <p>{texts.developerNote}</p>
      {redirect.redirect_uri && (
        <IntuitRedirectAddress
          address={redirect.redirect_uri}
          problem={redirect.redirect_uri_problem}
        />
      )}
      <RadioField
        label="Environment"
        assistantFieldName={`${provider}_environment`}
        value={environment}
        onChange={setEnvironment}
        options={[
          { value: 'sandbox', label: 'Sandbox', help: texts.options.sandbox },
          { value: 'production', label: 'Production', help: texts.options.production },
        ]}
      />
      {environment === 'production' && (
        <Notice>
          <strong>{texts.productionNotice.title}</strong>
          <p>{texts.productionNotice.text}</p>
        </Notice>
      )}
      <Button onClick={() => onConnect(environment)}>Connect selected environment</Button>
    </Section>
  )
}

interface RedirectAddressProps {
  address: string
  /** Why the address can't be used, such as "not_https". Empty if it can. */
  problem: string
}

/**
 * Shows the redirect address that has to be registered with Intuit. Intuit only redirects to
 * addresses that match exactly.
 */
function IntuitRedirectAddress({ address, problem }: RedirectAddressProps) {
  // The address remains visible even if there is a problem with it, so that it can be compared
  // with the setting at Intuit. The problem code is made readable by replacing its underscores:
  // "not_https" is shown as "not https".
  return (
    <div className="qv-connect-words">
      <h4>Required Intuit Redirect URI</h4>
      <HintText>
        This exact value must be listed in the selected QuickBooks app’s Redirect URIs. Intuit
        matches scheme, host, path, casing, and trailing slash exactly.
      </HintText>
      <CopyableAddress address={address} />
      {problem && (
        <Notice tone="error">
          Redirect URI configuration problem: {problem.replaceAll('_', ' ')}
        </Notice>
      )}
    </div>
  )
}
