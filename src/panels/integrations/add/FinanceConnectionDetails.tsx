import { ChoiceMenu, Hint, Notice } from '../../../kit/ui/index.ts'
import { isConnected, type Integration } from '../catalogue.ts'
import { getSquareLocationChange } from '../finance.ts'
import type { Integrations } from '../useIntegrations.ts'
import { getEnvironmentText, getModeText, getFinanceWarnings } from './financeTexts.ts'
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
  const { rights, changeFinanceSettings: changeFinance } = integrations
  const environment = getEnvironmentText(integration)
  const mode = environment && getModeText(integration, rights.isOperator)
  return (
    <>
      {environment && <Hint>{environment}</Hint>}
      {environment && integration.key === 'square' && (
        <SquareLocationPicker
          integration={integration}
          disabled={!rights.canManageFinance}
          onChange={changeFinance}
        />
      )}
      {mode && <Hint>{mode}</Hint>}
      {getFinanceWarnings(integration, isConnected(integration)).map(({ tone, text }) => (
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
  onChange: Integrations['changeFinanceSettings']
}

function SquareLocationPicker({ integration, disabled, onChange }: SquareLocationProps) {
  const { locations, selected_location_id: selectedId, location_selection_required } = integration
  const settings = useAutosave((id: string, isShown) =>
    onChange(getSquareLocationChange(id), isShown),
  )
  return (
    <>
      {locations && locations.length > 0 && (
        <ChoiceMenu
          label="Finance location"
          field="squareLocation"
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
