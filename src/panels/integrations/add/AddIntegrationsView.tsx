import { Cards, HintText, Notice, Section } from '../../../kit/ui/index.ts'
import { CATEGORIES, type IntegrationCatalogue } from '../catalogue.ts'
import type { ActiveDialog } from '../IntegrationsPanel.tsx'
import type { IntegrationsState } from '../useIntegrations.ts'
import type { SectionToOpen } from '../useIntegrationsNavigation.ts'
import { ZohoPeopleCard } from '../zoho-people/ZohoPeople.tsx'
import { IntegrationCard } from './IntegrationCard.tsx'

export interface AddViewProps {
  integrationsState: IntegrationsState
  catalogue: IntegrationCatalogue
  sectionToOpen: SectionToOpen
  onOpenDialog: (dialog: ActiveDialog) => void
  /** Opens the settings in which the user selects the email inbox. */
  onOpenInbox: () => void
}

/** All services that can be connected, by category. */
export function AddIntegrationsView(props: AddViewProps) {
  const { integrationsState, catalogue, sectionToOpen, onOpenDialog, onOpenInbox } = props
  const { permissions, allIntegrations } = integrationsState
  const { categoryOrServiceKey, openSignal } = sectionToOpen
  return (
    <>
      {catalogue.google_connected !== true && <GoogleWarning />}
      <HintText>
        {permissions.isAdmin
          ? 'Connect a service or manage its provider-specific settings.'
          : 'Choose from the services available for your account.'}
      </HintText>
      {CATEGORIES.map(([category, label]) => {
        const categoryIntegrations = allIntegrations.filter(
          (integration) => integration.category === category,
        )
        if (categoryIntegrations.length === 0) return null
        const shouldOpen =
          category === categoryOrServiceKey ||
          categoryIntegrations.some(({ key }) => key === categoryOrServiceKey)
        return (
          <Section
            key={category}
            title={label}
            count={categoryIntegrations.length}
            collapsible="phone"
            openSignal={shouldOpen ? openSignal : undefined}
          >
            <Cards aria-label={label}>
              {categoryIntegrations.map((integration) =>
                integration.key === 'zoho_people' ? (
                  <ZohoPeopleCard
                    key={integration.key}
                    onChanged={() => void integrationsState.catalogueLoad.reload()}
                  />
                ) : (
                  <IntegrationCard
                    key={integration.key}
                    integration={integration}
                    integrationsState={integrationsState}
                    onOpenDialog={onOpenDialog}
                    onOpenInbox={onOpenInbox}
                  />
                ),
              )}
            </Cards>
          </Section>
        )
      })}
      {permissions.canViewFinance && !permissions.canManageFinance && (
        <HintText>
          Financial data is available to you. Stripe, QuickBooks, PayPal, and Square connection
          changes require Finance Connection Admin access.
        </HintText>
      )}
      {!permissions.isAdmin && !permissions.canViewFinance && (
        <HintText>Contact your administrator to manage company integrations.</HintText>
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
