import type { Form } from '../../../kit/data/index.ts'
import { Button, Refusal } from '../../../kit/ui/index.ts'

interface SettingsFooterProps {
  form: Pick<Form<object>, 'saving' | 'error'>
  /** "✓ Saved", shown briefly after a save. */
  saved: string | null
  save: string
}

/** Save button for settings. It's always displayed, even if there are no changes. */
export const SettingsFooter = ({ form, saved, save }: SettingsFooterProps) => (
  <div className="qv-company-footer">
    <Refusal>{form.error}</Refusal>
    <span role="status">{saved}</span>
    <Button type="submit" tone="primary" busy={form.saving}>
      {form.saving ? 'Saving…' : save}
    </Button>
  </div>
)
