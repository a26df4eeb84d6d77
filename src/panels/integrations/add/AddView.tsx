import { Cards, Hint, Notice, Section } from '../../../kit/ui/index.ts'
import { CATEGORIES, type IntegrationCatalogue } from '../catalogue.ts'
import type { Asked, WantedCategory } from '../IntegrationsPanel.tsx'
import type { Integrations } from '../useIntegrations.ts'
import { ZohoPeopleCard } from '../zoho-people/ZohoPeople.tsx'
import { IntegrationCard } from './IntegrationCard.tsx'

export interface AddViewProps {
  integrations: Integrations
  catalogue: IntegrationCatalogue
  wanted: WantedCategory
  onAsk: (asked: Asked) => void
  /** Opens the settings in which the user selects the inbox. */
  onOpenInbox: () => void
}

/** All services that can be connected, by category. */
export function AddView(props: AddViewProps) {
  const { integrations, catalogue, wanted } = props
  const { rights, all } = integrations
  return (
    <>
      {catalogue.google_connected !== true && <GoogleWarning />}
      <Hint>
        {rights.isAdmin
          ? 'Connect a service or manage its provider-specific settings.'
          : 'Choose from the services available for your account.'}
      </Hint>
      {CATEGORIES.map(([category, label]) => {
        const offered = all.filter((integration) => integration.category === category)
        if (offered.length === 0) return null
        const isWanted =
          category === wanted.category || offered.some(({ key }) => key === wanted.category)
        return (
          <Section
            key={category}
            title={label}
            count={offered.length}
            folds="phone"
            openRequest={isWanted ? wanted.request : undefined}
          >
            <Cards aria-label={label}>
              {offered.map((integration) =>
                integration.key === 'zoho_people' ? (
                  <ZohoPeopleCard
                    key={integration.key}
                    onChanged={() => void integrations.catalogue.reload()}
                  />
                ) : (
                  <IntegrationCard key={integration.key} {...props} integration={integration} />
                ),
              )}
            </Cards>
          </Section>
        )
      })}
      {rights.seesFinance && !rights.managesFinance && (
        <Hint>
          Financial data is available to you. Stripe, QuickBooks, PayPal, and Square connection
          changes require Finance Connection Admin access.
        </Hint>
      )}
      {!rights.isAdmin && !rights.seesFinance && (
        <Hint>Contact your administrator to manage company integrations.</Hint>
      )}
    </>
  )
}

const GoogleWarning = () => (
  <Notice tone="warning">
    <strong>Google Verification Pending</strong>
    <p>
      When connecting Google Calendar or Drive, you may see a warning that says "This app isn't
      verified." This is normal — our verification is in progress. To continue, click{' '}
      <strong>"Advanced"</strong> → <strong>"Go to Quorvin (unsafe)"</strong>. Your data is secure.
    </p>
  </Notice>
)
