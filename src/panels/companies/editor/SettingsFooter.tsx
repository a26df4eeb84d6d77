import type { Form } from '../../../kit/data/index.ts'
import { Button, Refusal } from '../../../kit/ui/index.ts'

interface SettingsFooterProps {
  form: Pick<Form<object>, 'saving' | 'error'>
  /** "✓ Saved", for a moment. */
  saved: string | null
  save: string
}

/** Saves settings that are always there, touched or not. */
export const SettingsFooter = ({ form, saved, save }: SettingsFooterProps) => (
  <div className="qv-company-footer">
    <Refusal>{form.error}</Refusal>
    <span role="status">{saved}</span>
    <Button type="submit" tone="primary" busy={form.saving}>
      {form.saving ? 'Saving…' : save}
    </Button>
  </div>
)
