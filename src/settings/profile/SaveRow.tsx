import type { Form } from '../../kit/data/index.ts'
import { Button } from '../../kit/ui/index.ts'

interface SaveRowProps {
  form: Pick<Form<object>, 'saving' | 'error' | 'submit'>
  /** What is said for a moment after it worked. */
  thanks: string | null
  /** What stands there otherwise. */
  state?: string
  save: string
}

/** The way to save; it is there also while nothing has changed. */
export const SaveRow = ({ form, thanks, state, save }: SaveRowProps) => (
  <div className="qv-profile-save">
    <span role={form.error ? 'alert' : 'status'} data-tone={form.error ? 'error' : undefined}>
      {form.error ?? (form.saving ? null : thanks) ?? state}
    </span>
    <Button tone="primary" busy={form.saving} onClick={() => void form.submit()}>
      {form.saving ? 'Saving…' : save}
    </Button>
  </div>
)
