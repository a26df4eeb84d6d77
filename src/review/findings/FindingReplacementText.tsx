import { useState } from 'react'
import type { KeptForms } from '../../kit/context/index.ts'
import { useForm } from '../../kit/data/index.ts'
import { Button, EditForm, TextAreaField } from '../../kit/ui/index.ts'
import type { Id, ReviewFinding } from '../record/review.ts'

interface FindingReplacementTextProps {
  finding: ReviewFinding
  /**
   * Keeps the unsaved replacement text, because the finding's card may be remounted in another
   * group while the user is typing.
   */
  drafts: KeptForms
  onSave: (findingId: Id, text: string) => Promise<void>
}

/**
 * Shows a replacement for the finding's clause: the suggestion, the user's own text, or an editor.
 */
export function FindingReplacementText({ finding, drafts, onSave }: FindingReplacementTextProps) {
  const [isEditing, setEditing] = useState(() => drafts.has(String(finding.id)))
  const { ownText, suggestedText } = finding
  const openReplacementEditor = () => setEditing(true)
  if (!isEditing && !ownText && !suggestedText)
    return (
      <Button size="small" icon="edit" onClick={openReplacementEditor}>
        Write replacement language
      </Button>
    )
  return (
    <div className="qv-finding-part">
      <h4>{ownText ? '✓ Your Replacement Language' : 'Suggested Replacement Language'}</h4>
      {isEditing ? (
        <ReplacementTextEditor
          finding={finding}
          drafts={drafts}
          onSave={onSave}
          onClose={() => setEditing(false)}
        />
      ) : (
        <>
          <q className="qv-clause" data-tone={ownText ? 'success' : 'neutral'}>
            {ownText || suggestedText}
          </q>
          <Button size="small" icon="edit" onClick={openReplacementEditor}>
            {ownText ? 'Edit replacement' : 'Use this as my replacement'}
          </Button>
        </>
      )}
    </div>
  )
}

interface EditorProps extends FindingReplacementTextProps {
  onClose: () => void
}

function ReplacementTextEditor({ finding, drafts, onSave, onClose }: EditorProps) {
  // Keep the initial text, because a second opinion can change the suggestion while the user is
  // typing.
  const [initialValues] = useState({ draft: finding.ownText || finding.suggestedText })
  const form = useForm(
    initialValues,
    async (values) => {
      await onSave(finding.id, values.draft.trim())
      return values
    },
    { onSaved: onClose, keptForm: drafts.getOrCreate(String(finding.id)) },
  )
  return (
    <EditForm
      form={form}
      label="Replacement language"
      saveLabel={form.saving ? 'Saving…' : 'Save & Resolve'}
      canSave={form.values.draft.trim() !== ''}
      columns={1}
      onCancel={onClose}
    >
      <TextAreaField
        label="Replacement language"
        placeholder="Paste or edit the replacement clause language…"
        rows={6}
        autoFocus
        {...form.field('draft')}
      />
    </EditForm>
  )
}
