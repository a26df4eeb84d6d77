/*
 * Shows a finding's replacement clause, or an editor for it, or just a button when there is no
 * text yet. While the user types, each change goes both to the form and to the `drafts` map of the
 * parent. The map outlives this component, so an editor that is mounted again reopens with the
 * unsaved text.
 */
import { useEffect, useState } from 'react'
import { useForm, useSteady } from '../../kit/data/index.ts'
import { Button, EditForm, TextAreaField } from '../../kit/ui/index.ts'
import type { ReviewFinding } from '../record/review.ts'
import type { ClauseDrafts } from './clauseDrafts.ts'

interface ReplacementLanguageProps {
  finding: ReviewFinding
  drafts: ClauseDrafts
  onSave: (findingId: number, text: string) => Promise<void>
}

/** The better clause: as suggested, as the user has saved it, or being written. */
export function ReplacementLanguage({ finding, drafts, onSave }: ReplacementLanguageProps) {
  // A draft left from an earlier mount opens the editor at once.
  const [isOpen, setOpen] = useState(() => drafts.has(finding.id))
  const { ownText, suggestedText } = finding
  const open = () => setOpen(true)
  if (!isOpen && !ownText && !suggestedText)
    return (
      <Button size="small" icon="edit" onClick={open}>
        Write replacement language
      </Button>
    )
  return (
    <div className="qv-finding-part">
      <h4>{ownText ? '✓ Your Replacement Language' : 'Suggested Replacement Language'}</h4>
      {isOpen ? (
        <Editor
          finding={finding}
          drafts={drafts}
          onSave={onSave}
          onClose={() => {
            // Runs after cancelling as well as after saving. If the draft stayed, the next mount
            // would open the editor again.
            drafts.delete(finding.id)
            setOpen(false)
          }}
        />
      ) : (
        <>
          <q className="qv-clause" data-tone={ownText ? 'success' : 'neutral'}>
            {ownText || suggestedText}
          </q>
          <Button size="small" icon="edit" onClick={open}>
            {ownText ? 'Edit replacement' : 'Use this as my replacement'}
          </Button>
        </>
      )}
    </div>
  )
}

interface EditorProps extends ReplacementLanguageProps {
  onClose: () => void
}

function Editor({ finding, drafts, onSave, onClose }: EditorProps) {
  // A second opinion may change the suggestion meanwhile.
  const [saved] = useState({ draft: finding.ownText || finding.suggestedText })
  const form = useForm(
    saved,
    async (typed) => {
      // Only the saved text is trimmed. Text consisting of spaces alone never gets here through
      // the button, as `canSave` is false for it.
      await onSave(finding.id, typed.draft.trim())
      return typed
    },
    { onSaved: onClose },
  )
  const field = form.field('draft')
  const write = (draft: string) => {
    // Writing to the form alone would lose the text when the card is unmounted.
    drafts.set(finding.id, draft)
    field.onChange(draft)
  }
  // Its card was drawn anew elsewhere while this was being written.
  const [kept] = useState(() => drafts.get(finding.id))
  const goOn = useSteady(write)
  useEffect(() => {
    // Compares with undefined because an empty string is a draft too: the user may have cleared
    // the field. The draft is applied as a change on top of `saved`.
    if (kept !== undefined) goOn(kept)
  }, [kept, goOn])
  return (
    <EditForm
      form={form}
      label="Replacement language"
      save={form.saving ? 'Saving…' : 'Save & Resolve'}
      canSave={form.values.draft.trim() !== ''}
      columns={1}
      onCancel={onClose}
    >
      <TextAreaField
        label="Replacement language"
        placeholder="Paste or edit the replacement clause language…"
        rows={6}
        autoFocus
        {...field}
        onChange={write}
      />
    </EditForm>
  )
}
