import { AnimatedCollapse } from '../../motion/index.ts'
import { Button } from '../controls/Button.tsx'
import './save-bar.css'

interface SaveBarProps {
  /** Something is typed that isn't saved. */
  dirty: boolean
  saving?: boolean
  /** Why the last attempt failed; what was typed stays. */
  error?: string | null | undefined
  /** True for a moment after it worked. */
  saved?: boolean
  saveLabel?: string
  onSave: () => void
  onDiscard?: () => void
}

/** Comes up at the end of a form as soon as there is something to save. */
export function SaveBar(props: SaveBarProps) {
  const {
    dirty,
    saving = false,
    error,
    saved = false,
    saveLabel = 'Save',
    onSave,
    onDiscard,
  } = props
  return (
    <AnimatedCollapse open={dirty || saving || saved || Boolean(error)} className="qv-save-bar">
      <div className="qv-shape-container">
        <span role={error ? 'alert' : 'status'} data-tone={error ? 'error' : undefined}>
          {error ?? (saving ? 'Saving…' : dirty ? 'Unsaved changes' : 'Saved')}
        </span>
        {onDiscard && dirty && (
          <Button tone="quiet" disabled={saving} onClick={onDiscard}>
            Discard
          </Button>
        )}
        {(dirty || saving) && (
          <Button tone="primary" busy={saving} onClick={onSave}>
            {saveLabel}
          </Button>
        )}
      </div>
    </AnimatedCollapse>
  )
}
