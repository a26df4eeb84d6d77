import { SelectMenu, HintText, Notice } from '../../../kit/ui/index.ts'
import type { Integration } from '../catalogue.ts'
import { buildSquareLocationChange } from '../finance.ts'
import type { IntegrationsState } from '../useIntegrations.ts'
import {
  getEnvironmentAndAccountText,
  getFinanceAccessText,
  getFinanceConnectionWarnings,
} from './financeTexts.ts'
import { useFinanceAutosave } from './useFinanceAutosave.ts'

interface FinanceConnectionDetailsProps {
  integration: Integration
  integrationsState: IntegrationsState
}

/**
 * Shows the connected account of a finance provider, whether it's a test account, and problems that
 * prevent reading its data.
 */
export function FinanceConnectionDetails({
  integration,
  integrationsState,
}: FinanceConnectionDetailsProps) {
  const { permissions, changeFinanceSettings } = integrationsState
  /** Null for Stripe, and for the other providers if no account is connected. */
  const accountText = getEnvironmentAndAccountText(integration)
  return (
    <>
      {accountText && (
        <>
          <HintText>{accountText}</HintText>
          {integration.key === 'square' && (
            <SquareLocationPicker
              integration={integration}
              disabled={!permissions.canManageFinance}
              saveChange={changeFinanceSettings}
            />
          )}
          <HintText>{getFinanceAccessText(integration, permissions.isOperator)}</HintText>
        </>
      )}
      {getFinanceConnectionWarnings(integration).map(({ tone, text }) => (
        <Notice key={text} tone={tone}>
          {text}
        </Notice>
      ))}
    </>
  )
}

interface SquareLocationProps {
  integration: Integration
  disabled: boolean
  saveChange: IntegrationsState['changeFinanceSettings']
}

function SquareLocationPicker({ integration, disabled, saveChange }: SquareLocationProps) {
  const { locations, selected_location_id: selectedId, location_selection_required } = integration
  const settings = useFinanceAutosave(saveChange, buildSquareLocationChange)
  return (
    <>
      {locations && locations.length > 0 && (
        <SelectMenu
          label="Finance location"
          assistantFieldName="squareLocation"
          error={settings.error}
          disabled={disabled}
          value={selectedId || ''}
          onChange={(id) => void settings.change(id)}
          options={[
            { value: '', label: 'Select a location', disabled: true },
            ...locations.map(({ id, name }) => ({ value: id, label: name || id })),
          ]}
        />
      )}
      {location_selection_required && (
        <Notice tone="error">Choose an active Square location before finance reads can run.</Notice>
      )}
    </>
  )
}
