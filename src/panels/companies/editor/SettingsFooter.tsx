import type { Form } from '../../../kit/data/index.ts'
import { Button, ActionError } from '../../../kit/ui/index.ts'

interface SettingsFooterProps {
  form: Pick<Form<object>, 'saving' | 'error'>
  /** Message that is shown briefly after a save, such as "✓ Saved". */
  savedMessage: string | null
  saveLabel: string
}

/**
 * Footer with the save button for a company's settings. The button is always displayed, even if
 * there are no changes.
 */
export const SettingsFooter = ({ form, savedMessage, saveLabel }: SettingsFooterProps) => (
  <div className="qv-company-footer">
    <ActionError>{form.error}</ActionError>
    <span role="status">{savedMessage}</span>
    <Button type="submit" tone="primary" busy={form.saving}>
      {form.saving ? 'Saving…' : saveLabel}
    </Button>
  </div>
)
