/*
 * Shows the list of connected services, or an invitation to add one if there are none. The
 * connected services come from the shared integrations state, while the expanded key and the
 * actions come from the parent. Each service gets a general row, except Zoho People, which has a
 * row of its own.
 */
import { Button, EmptyState, HintText, List, Section } from '../../../kit/ui/index.ts'
import type { Integration, IntegrationCatalogue } from '../catalogue.ts'
import type { IntegrationsState } from '../useIntegrations.ts'
import { ZohoPeopleConnectionRow } from '../zoho-people/ZohoPeople.tsx'
import { ConnectedServiceRow } from './ConnectedServiceRow.tsx'

export interface ConnectedViewProps {
  integrationsState: IntegrationsState
  /**
   * `loadNumber` identifies a load of the catalogue. The rows compare it with the load they last
   * requested details for, so it has to change with each reload.
   */
  catalogue: IntegrationCatalogue & { loadNumber: number }
  /** Key of the connected service whose details are expanded. */
  expandedKey: string | null
  /**
   * Takes `null` to collapse the details. As there is just one key, expanding a service collapses
   * the one that was open.
   */
  onExpand: (key: string | null) => void
  /** Opens the list of available services. If `integration` is set, scrolls to its category. */
  onOpenAddView: (integration?: Integration) => void
  /**
   * The service rows call this for Jira only, to enter a new token.
   */
  onConnect: (integration: Integration) => void
  /** Puts a request into the chat input. */
  onTry: (prompt: string) => void
}

/** Lists the connected external services, including those that have to be reconnected. */
export function ConnectedIntegrations(props: ConnectedViewProps) {
  const { integrationsState, catalogue, expandedKey, onExpand, onOpenAddView, onConnect, onTry } =
    props
  const { connectedIntegrations, catalogueLoad } = integrationsState
  // The button calls `onOpenAddView` through an arrow function, so that the click event isn't
  // passed as `integration`.
  if (connectedIntegrations.length === 0)
    return (
      <EmptyState
        icon="link"
        title="No integrations connected yet"
        text="Choose Add Integrations to connect the services Quorvin should use."
        action={
          <Button tone="primary" onClick={() => onOpenAddView()}>
            Add an integration
          </Button>
        }
      />
    )
  // The Zoho People row doesn't receive the expanded key or the shared state. It reports changes
  // through `onChanged`, which reloads the catalogue and so refreshes this list.
  return (
    <>
      <Section title="About connected services" isCollapsedOnPhone toolGroup="phone-service">
        <HintText>
          Each service keeps its own account, health, destinations, and Quorvin capabilities. Expand
          one for details or to start a request in chat.
        </HintText>
      </Section>
      <List aria-label="Connected services">
        {connectedIntegrations.map((integration) =>
          integration.key === 'zoho_people' ? (
            <ZohoPeopleConnectionRow key={integration.key} onChanged={catalogueLoad.reload} />
          ) : (
            <ConnectedServiceRow
              key={integration.key}
              integration={integration}
              integrationsState={integrationsState}
              catalogue={catalogue}
              expandedKey={expandedKey}
              onExpand={onExpand}
              onOpenAddView={onOpenAddView}
              onConnect={onConnect}
              onTry={onTry}
            />
          ),
        )}
      </List>
    </>
  )
}
