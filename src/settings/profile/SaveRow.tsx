import { useState } from 'react'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { useClock, type Form } from '../../kit/data/index.ts'
import { scrollMotion } from '../../kit/motion/index.ts'
import { Button, unfoldAround } from '../../kit/ui/index.ts'

interface SaveRowProps {
  form: Pick<Form<object>, 'saving' | 'dirty' | 'error' | 'submit'>
  /** What is said for a moment after it worked. */
  thanks: string | null
  /** What went wrong beside it. */
  warning?: string
  /** What stands there otherwise. */
  state?: string
  save: string
  /** What is typed above and has a save of its own. */
  others?: UnsavedInputTracker
}

/** The way to save; it is there also while nothing has changed. */
export function SaveRow({ form, thanks, warning, state, save, others }: SaveRowProps) {
  const [hasSaved, setSaved] = useState(false)
  const unsaved = useClock(hasSaved ? 1000 : null, () =>
    hasSaved && others?.isDirty() ? nameOf(others.firstSection()) : null,
  )
  if (hasSaved && !unsaved) setSaved(false)
  const said = (form.saving || form.dirty ? null : thanks) ?? state
  return (
    <div className="qv-profile-save">
      <div>
        <span role={form.error ? 'alert' : 'status'} data-tone={form.error ? 'error' : undefined}>
          {form.error ?? (unsaved && others ? <Unsaved name={unsaved} others={others} /> : said)}
        </span>
        {warning && !form.saving && !form.error && (
          <span role="alert" data-tone="error">
            {warning}
          </span>
        )}
      </div>
      <Button
        // It stands outside of the form, and takes a second press like the one of a form.
        type="submit"
        tone="primary"
        busy={form.saving}
        onClick={() => void form.submit().then(setSaved)}
      >
        {form.saving ? 'Saving…' : save}
      </Button>
    </div>
  )
}

const Unsaved = ({ name, others }: { name: string; others: UnsavedInputTracker }) => (
  <>
    <Button
      tone="quiet"
      size="small"
      className="qv-profile-link"
      onClick={() => leadTo(others.firstSection())}
    >
      {name}
    </Button>{' '}
    still has unsaved changes.
  </>
)

const nameOf = (section: HTMLElement | null) =>
  section?.querySelector('.qv-section-title > span')?.textContent || 'This page'

/** To its end, where its own save stands. */
function leadTo(section: HTMLElement | null) {
  if (!section) return
  unfoldAround(section.lastElementChild)
  section.querySelector('summary')?.focus({ preventScroll: true })
  section.scrollIntoView({ block: 'end', behavior: scrollMotion() })
}
