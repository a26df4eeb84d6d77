/*
 * Shows what is known about one connected service: account, locations, health, capabilities,
 * example requests and technical facts. The row that owns these details passes in the test result
 * and the loaded capabilities, while the example requests are loaded here. Capabilities fall back
 * to the descriptions derived from the integration itself, so a failed load still leaves a useful
 * summary. Choosing an example passes its text to `onTry`.
 */
import { loadIntegrationPrompts } from '../../../chat/index.ts'
import { useLoad, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  DetailList,
  ErrorNotices,
  HintText,
  List,
  Notice,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { getAssistantLimitations, getAssistantCapabilities } from '../capabilities.ts'
import type { Integration } from '../catalogue.ts'
import type { TestResult } from '../connect/requests.ts'
import {
  getDefaultWorkspaceOrLocationName,
  getWorkspaceOrLocationNames,
  formatLastCheckTime,
  type CapabilityDetails,
} from './details.ts'

interface ServiceDetailsProps {
  integration: Integration
  role: string
  /**
   * Undefined as long as there is no test result for this service. In that case no result notice
   * is shown.
   */
  testResult: TestResult | undefined
  /**
   * Computed by the row, so that its badge and the "Snapshot" section can't disagree.
   */
  isHealthy: boolean
  /**
   * May still be loading or have failed. The component therefore reads `data` with fallbacks and
   * handles `loading` and `error` separately.
   */
  details: Loaded<CapabilityDetails>
  onTry: (prompt: string) => void
}

export function ConnectedServiceDetails(props: ServiceDetailsProps) {
  const { integration, testResult, isHealthy, details } = props
  // The stored error is shown only if it differs from the text of the test result. Otherwise the
  // same message would appear twice.
  const { connection_error: error, credential_type: credential } = integration
  const defaultLocation = getDefaultWorkspaceOrLocationName(integration)
  // Only a successful test counts as a check just now. After a failed test, the time stored with
  // the integration is shown, if there is one.
  const lastChecked = testResult?.isOk ? 'just now' : formatLastCheckTime(integration)
  // At most eight names are listed, so a service with twelve locations shows the first eight. If
  // the default isn't among them, no entry is marked as the default. The names also serve as React
  // keys, so they have to be distinct.
  const locations = getWorkspaceOrLocationNames(integration).slice(0, 8)
  // Returning an empty array from `flatMap` drops a capability without a description. For example,
  // the descriptions "Read tasks", "" and "Add tasks" become a list of two.
  const loadedCapabilityDescriptions = (details.data?.capabilities ?? []).flatMap(
    ({ description }) => description || [],
  )
  // The fallback applies if the load failed without data, and also if it succeeded without a
  // single description. The list below shows the first six sentences from whichever source is
  // used.
  const capabilities =
    loadedCapabilityDescriptions.length > 0
      ? loadedCapabilityDescriptions
      : getAssistantCapabilities(integration)
  return (
    <div className="qv-connected-details">
      {testResult && (
        // Don't let screen readers announce a successful test here. It was already announced when
        // the test ended, even if these details were collapsed.
        <Notice
          tone={testResult.isOk ? 'success' : 'error'}
          aria-live={testResult.isOk ? 'off' : undefined}
        >
          {testResult.text}
        </Notice>
      )}
      {error && error !== testResult?.text && <Notice tone="error">{error}</Notice>}
      <div className="qv-connected-parts">
        <Section title="Account" collapsible="never">
          <DetailList
            details={[
              ['Signed in as', integration.connected_account || 'Connected account'],
              ['Access', 'Available to Quorvin'],
              ['Authorization', titleCaseKey(credential || 'provider connection')],
            ]}
          />
        </Section>
        <Section title="Available locations" collapsible="never">
          {locations.length > 0 ? (
            <ul className="qv-integrations-list">
              {locations.map((name) => (
                <li key={name}>{name === defaultLocation ? `${name} — default` : name}</li>
              ))}
            </ul>
          ) : (
            <p>
              {defaultLocation || 'Quorvin will ask for a destination when the request needs one.'}
            </p>
          )}
        </Section>
        <Section title="Snapshot" collapsible="never">
          <p>{isHealthy ? 'Connection is available.' : 'This capability needs attention.'}</p>
          <HintText>
            {lastChecked ? `Checked ${lastChecked}` : 'Not verified yet'}. Provider data loads only
            when you ask for it.
          </HintText>
        </Section>
        <Section title="What Quorvin can do" collapsible="never">
          {details.loading ? (
            <p role="status">Checking the installed capability registry…</p>
          ) : (
            <ul className="qv-integrations-list">
              {capabilities.slice(0, 6).map((sentence) => (
                <li key={sentence}>{sentence}</li>
              ))}
            </ul>
          )}
          {details.error && (
            <Notice
              tone="warning"
              onRetry={() => void details.reload()}
              retrying={details.refreshing}
            >
              Live capability details are temporarily unavailable; the connection summary is shown
              instead.
            </Notice>
          )}
          {details.data && (
            <HintText>
              Verified from the installed, account-available tool registry. Execution still rechecks
              permission, connection, and confirmation rules.
            </HintText>
          )}
        </Section>
      </div>
      <ExamplePrompts {...props} />
      <TechnicalDetails integration={integration} />
    </div>
  )
}

/** Example requests for the service, which the user can put into the chat input. */
function ExamplePrompts({ integration, role, details, onTry }: ServiceDetailsProps) {
  const { key } = integration
  // Turns `null` into `undefined`, so the prompt lookup has a single way to see that no intents
  // are known.
  const intents = details.data?.available_intents ?? undefined
  // The load key names no service, because the loaded value is a function that takes the service
  // as an argument. One load can therefore serve the details of every service.
  const promptsLoad = useLoad(['integration prompts'], loadIntegrationPrompts)
  const getPromptsForService = promptsLoad.data
  // Empty until the function has loaded. If the details failed to load, the lookup still runs, but
  // without intents.
  const examples = getPromptsForService?.(key, role, intents) ?? []
  // Waits for both loads, because the examples depend on the intents from the details. Without
  // this, examples chosen without intents could appear briefly, or the warning about missing
  // examples could show too early.
  const isChecking = details.loading || promptsLoad.loading
  // The warning about missing examples is left out if the prompts failed to load, since the error
  // notice already explains the empty list. The mode of an example changes only its badge: either
  // kind calls `onTry` with the prompt as it is.
  return (
    <Section title="Try it in chat" collapsible="never">
      <HintText>
        “Run now” examples need no details. “Edit first” examples contain placeholders. Here, both
        kinds fill the composer without sending.
      </HintText>
      {isChecking && (
        <p role="status">Checking examples against the installed capability registry…</p>
      )}
      <ErrorNotices loadState={promptsLoad} />
      {!isChecking && !promptsLoad.error && examples.length === 0 && (
        <Notice tone="warning">
          No chat examples are currently certified for this account. Test or reconnect the
          integration, then try again.
        </Notice>
      )}
      {!isChecking && (
        <List>
          {examples.map(({ id, prompt, description, mode }) => (
            <Row
              key={id}
              title={prompt}
              note={description}
              endContent={
                mode === 'send' ? (
                  <Badge tone="success">Run now</Badge>
                ) : (
                  <Badge tone="accent">Edit first</Badge>
                )
              }
              onOpen={() => onTry(prompt)}
            />
          ))}
        </List>
      )}
    </Section>
  )
}

/**
 * Shows at most three limitations, joined into one line, so the order returned by
 * `getAssistantLimitations` decides which ones the user sees.
 */
const TechnicalDetails = ({ integration }: { integration: Integration }) => (
  <Section title="Security and technical details" className="qv-section-quiet">
    <DetailList
      details={[
        ['Connection', titleCaseKey(integration.planned_transport)],
        ['Access mode', titleCaseKey(integration.quorvin_access_mode)],
        ['Granted permissions', integration.scopes.join(', ')],
        ['Write safety', integration.write_safety],
        ['Boundaries', getAssistantLimitations(integration).slice(0, 3).join(' · ')],
      ]}
    />
  </Section>
)
