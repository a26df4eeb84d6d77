/*
 * Renders two checkboxes that allow draft creation and approved sending for one finance
 * connection. `bindFields` ties them to the integration record and to `settings.change`; a changed
 * value goes through `buildFinanceWriteSettingsChange`, which adds the integration's key, and on
 * to `saveChange`. The busy hint and the error notices read the same `settings` object, so they
 * cover both checkboxes together.
 */
import { bindFields } from '../../../kit/data/index.ts'
import { CheckboxField, ErrorNotices, HintText } from '../../../kit/ui/index.ts'
import type { Integration } from '../catalogue.ts'
import { buildFinanceWriteSettingsChange, type FinanceWriteSettings } from '../finance.ts'
import type { IntegrationsState } from '../useIntegrations.ts'
import { useFinanceAutosave } from './useFinanceAutosave.ts'

export interface FinanceControlsProps {
  integration: Integration
  saveChange: IntegrationsState['changeFinanceSettings']
}

/**
 * Settings that allow the assistant to create drafts and send them at a finance provider. The user
 * still has to approve each action.
 */
export function FinanceWriteAccessSettings({ integration, saveChange }: FinanceControlsProps) {
  // Either flag can lock both checkboxes, but only a missing runtime also shows the policy hint. A
  // null `write_scope_ready` leaves them usable, so the comparison with `false` below must not be
  // shortened to `!isReady`.
  const { key, write_runtime_available: isAvailable, write_scope_ready: isReady } = integration
  const settings = useFinanceAutosave(saveChange, (changed: Partial<FinanceWriteSettings>) =>
    buildFinanceWriteSettingsChange(key, changed),
  )
  // `isReady` is null if our service doesn't know it.
  const disabled = !isAvailable || isReady === false
  // Both checkboxes share this binding, so a change to either one runs through the same autosave
  // hook.
  const field = bindFields(integration, settings.change)
  return (
    <section aria-label={`Provider write controls for ${integration.name}`}>
      <h4>Provider write controls</h4>
      {!isAvailable && (
        <HintText>Provider writes are disabled by the Quorvin deployment policy.</HintText>
      )}
      <CheckboxField
        label={
          <>
            <strong>Enable draft creation</strong> — exact provider drafts and safe draft-header
            updates only.
          </>
        }
        disabled={disabled}
        {...field('draft_creation_enabled')}
        assistantFieldName="draftCreation"
      />
      <CheckboxField
        label={
          <>
            <strong>Enable approved send/publish actions</strong> — still requires a frozen preview
            and a separate explicit approval.
          </>
        }
        disabled={disabled}
        {...field('send_actions_enabled')}
        assistantFieldName="sendActions"
      />
      {settings.busy && <HintText role="status">Saving finance write controls…</HintText>}
      <ErrorNotices actionRunner={settings} />
    </section>
  )
}
