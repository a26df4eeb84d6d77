import { SelectMenu, HintText, Notice } from '../../../kit/ui/index.ts'
import { isIntegrationConnected, type Integration } from '../catalogue.ts'
import { buildSquareLocationChange } from '../finance.ts'
import type { Integrations } from '../useIntegrations.ts'
import {
  getEnvironmentAndAccountText,
  getFinanceAccessText,
  getFinanceConnectionWarnings,
} from './financeTexts.ts'
import { useAutosave } from './useAutosave.ts'

interface FinanceConnectionDetailsProps {
  integration: Integration
  integrations: Integrations
}

/**
 * Shows the connected account of a finance provider, whether it's a test account, and problems that
 * prevent reading its data.
 */
export function FinanceConnectionDetails({
  integration,
  integrations,
}: FinanceConnectionDetailsProps) {
  const { permissions, changeFinanceSettings } = integrations
  const accountText = getEnvironmentAndAccountText(integration)
  const accessText = accountText && getFinanceAccessText(integration, permissions.isOperator)
  return (
    <>
      {accountText && <HintText>{accountText}</HintText>}
      {accountText && integration.key === 'square' && (
        <SquareLocationPicker
          integration={integration}
          disabled={!permissions.canManageFinance}
          onChange={changeFinanceSettings}
        />
      )}
      {accessText && <HintText>{accessText}</HintText>}
      {getFinanceConnectionWarnings(integration, isIntegrationConnected(integration)).map(
        ({ tone, text }) => (
          <Notice key={text} tone={tone}>
            {text}
          </Notice>
        ),
      )}
    </>
  )
}

interface SquareLocationProps {
  integration: Integration
  disabled: boolean
  onChange: Integrations['changeFinanceSettings']
}

function SquareLocationPicker({ integration, disabled, onChange }: SquareLocationProps) {
  const { locations, selected_location_id: selectedId, location_selection_required } = integration
  const settings = useAutosave((id: string, isSettingShown) =>
    onChange(buildSquareLocationChange(id), isSettingShown),
  )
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
