import { useEffect, useState } from 'react'
import type { Form } from '../../data/form.ts'
import { AnimatedCollapse } from '../../motion/index.ts'
import { Button } from '../controls/Button.tsx'
import { expandAncestorsAndScroll } from '../sections/useOpenSectionOnRequest.ts'
import './save-bar.css'

interface FormSaveBarProps {
  form: Pick<Form<object>, 'dirty' | 'saving' | 'error' | 'discard'>
  saveLabel?: string
  /** Whether the submit button is enabled. Set it to false while the input can't be saved yet. */
  canSave?: boolean
}

const SAVED_MESSAGE_MS = 3000

/**
 * A bar with the submit button of a form. It appears at the end of the form as soon as there is
 * something to save: `<form onSubmit={form.submit}>…<FormSaveBar form={form} /></form>`.
 */
export function FormSaveBar({ form, saveLabel = 'Save', canSave = true }: FormSaveBarProps) {
  const { dirty, saving, error, discard } = form
  const saved = useWasJustSaved(saving, Boolean(error))
  const [lastStatus, setLastStatus] = useState('')
  // Keep displaying the last status while the bar collapses.
  const status = saving ? 'Saving…' : dirty ? 'Unsaved changes' : saved ? 'Saved' : lastStatus
  if (status !== lastStatus) setLastStatus(status)
  return (
    <AnimatedCollapse open={dirty || saving || saved || Boolean(error)} className="qv-save-bar">
      <div className="qv-shape-container">
        <span
          key={error}
          ref={error ? expandAncestorsAndScroll : undefined}
          role={error ? 'alert' : 'status'}
          data-tone={error ? 'error' : undefined}
        >
          {error ?? status}
        </span>
        {dirty && (
          <Button tone="quiet" disabled={saving} onClick={discard}>
            Discard
          </Button>
        )}
        {(dirty || saving) && (
          <Button type="submit" tone="primary" busy={saving} disabled={!canSave}>
            {saveLabel}
          </Button>
        )}
      </div>
    </AnimatedCollapse>
  )
}

/** Returns true for a moment after a successful save. */
function useWasJustSaved(saving: boolean, hasFailed: boolean): boolean {
  const [wasSaving, setWasSaving] = useState(saving)
  const [saved, setSaved] = useState(false)
  // Do this while rendering. With an effect, the bar would start to collapse before it says "Saved".
  if (saving !== wasSaving) {
    setWasSaving(saving)
    setSaved(wasSaving && !hasFailed)
  }
  useEffect(() => {
    if (!saved) return undefined
    const timer = setTimeout(() => setSaved(false), SAVED_MESSAGE_MS)
    return () => clearTimeout(timer)
  }, [saved])
  return saved
}
