/*
 * Shows a form that builds a memory key from category, subject and detail, and creates a memory
 * under that key. The form state drives everything: the key preview, the hints for the selected
 * category and the saved record come from the same values. Submitting runs the checks, creates the
 * record, and then waits for the caller's `onSaved`, which gets the success message. Dictation
 * blocks saving while it is busy, and an error in the key opens the key editor.
 */
import { useState } from 'react'
import { useForm } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { Button, EditFormDialog, HintText, SelectField, TextField } from '../../kit/ui/index.ts'
import { MemoryContentField } from './MemoryContentField.tsx'
import { AUDIENCES, createMemory } from './memories.ts'
import {
  MEMORY_CATEGORIES,
  buildMemoryKey,
  isCategoryOrSubjectMissing,
  needsCustomMemoryKey,
  NO_CATEGORY,
} from './memoryKeys.ts'

interface CreateMemoryDialogProps {
  onSaved: (message: string) => Promise<unknown>
  onClose: () => void
}

/**
 * The property names are the names passed to `field()`, so a new input needs an entry here as
 * well. The audience starts as "all", which means that a memory is shared with everyone unless the
 * user selects something else.
 */
const EMPTY = {
  audience: 'all',
  category: '',
  subject: '',
  attribute: '',
  keyOverride: '',
  value: '',
  tags: '',
}

/**
 * Used for two checks, subject and content, so the wording has to fit both.
 */
const INCOMPLETE = 'Please select a category and fill in the subject and content.'

/** More detailed labels for some audiences, because the user decides here who sees the memory. */
const DETAILED_AUDIENCE_LABELS: Readonly<Record<string, string>> = {
  all: 'Everyone (All Users)',
  staff: 'Staff + Admins Only',
  private: 'Private (You Only)',
}

/**
 * An audience without an entry in `DETAILED_AUDIENCE_LABELS` keeps its label from `AUDIENCES`, so
 * a new audience appears here without further changes.
 */
const AUDIENCE_OPTIONS: readonly { value: string; label: string }[] = AUDIENCES.map(
  ({ value, label }) => ({ value, label: DETAILED_AUDIENCE_LABELS[value] ?? label }),
)

export function CreateMemoryDialog({ onSaved, onClose }: CreateMemoryDialogProps) {
  // Set by the content field. While it is true, `canSave` is false, so that a memory isn't saved
  // before the spoken text has arrived.
  const [isDictating, setDictating] = useState(false)
  // Toggled by the button, but also set during rendering when the key has an error. The check for
  // `!isKeyEditorOpen` there prevents an endless loop of renders. As long as the error remains,
  // hiding the editor opens it again.
  const [isKeyEditorOpen, setKeyEditorOpen] = useState(false)
  const form = useForm(
    EMPTY,
    async (values) => {
      const { audience, value, tags, category } = values
      // The preview below calls the same function with the same values, so the user sees the key
      // that will be saved.
      const key = buildMemoryKey(values)
      // Empty tags fall back to the category's value, and without a category to "knowledge". For
      // example, the tags "hr, policy" are sent as typed, but with empty tags and the category "x"
      // the tag is "x".
      await createMemory({ audience, key, value, tags: tags || category || 'knowledge' })
      await onSaved('Knowledge created successfully!')
      return EMPTY
    },
    {
      createsRecord: true,
      onSaved: onClose,
      checks: {
        // Also reports a missing category, because the key needs both.
        subject: (_, values) => isCategoryOrSubjectMissing(values) && INCOMPLETE,
        // The result is `false` if no custom key is needed, and otherwise the message to show.
        keyOverride: (_, values) =>
          needsCustomMemoryKey(values) && 'Enter a key using the letters A to Z.',
        // A string means that the field is required.
        value: INCOMPLETE,
      },
    },
  )
  const { values, field } = form
  // Open the key editor if the key has an error. It must stay open when typing clears the error.
  if (field('keyOverride').error && !isKeyEditorOpen) setKeyEditorOpen(true)
  // Supplies the label and hints for the subject and detail fields. Before a category is selected,
  // the value is empty and `NO_CATEGORY` provides them.
  const selectedCategory =
    MEMORY_CATEGORIES.find(({ value }) => value === values.category) ?? NO_CATEGORY
  return (
    <EditFormDialog
      form={form}
      title="Create Company Knowledge"
      saveLabel={form.saving ? 'Saving…' : 'Create Knowledge'}
      canSave={!isDictating}
      onClose={onClose}
    >
      <HintText>
        Add knowledge that Quorvin will remember and share with users based on audience level.
      </HintText>
      <SelectField
        label="Who should see this?"
        required
        options={AUDIENCE_OPTIONS}
        help={AUDIENCES.find(({ value }) => value === values.audience)?.help}
        {...field('audience')}
      />
      <SelectField
        label="Category"
        required
        options={[NO_CATEGORY, ...MEMORY_CATEGORIES]}
        {...field('category')}
      />
      <TextField
        label={selectedCategory.subject}
        required
        placeholder={selectedCategory.subjectHint}
        help={selectedCategory.subjectHint}
        {...field('subject')}
      />
      <TextField
        label="Detail (optional)"
        placeholder={selectedCategory.detailHint}
        help={selectedCategory.detailHint}
        {...field('attribute')}
      />
      <div>
        <div className="qv-memory-key">
          <code>{buildMemoryKey(values) || '(category::subject::attribute will appear here)'}</code>
          <Button
            tone="quiet"
            size="small"
            aria-expanded={isKeyEditorOpen}
            onClick={() => setKeyEditorOpen(!isKeyEditorOpen)}
          >
            {isKeyEditorOpen ? 'hide key editor' : 'edit key'}
          </Button>
        </div>
        <AnimatedCollapse open={isKeyEditorOpen}>
          <TextField
            label="Key"
            placeholder="Auto-generated — type here to override"
            help="Format: category::subject::attribute"
            {...field('keyOverride')}
          />
        </AnimatedCollapse>
      </div>
      <MemoryContentField
        label="Knowledge Content"
        rows={5}
        placeholder="Enter the knowledge content that Quorvin should remember... or tap the mic to speak it."
        onBusy={setDictating}
        {...field('value')}
      />
      <TextField
        label="Tags (optional)"
        placeholder="e.g., knowledge, policy, hr"
        help="Comma-separated tags for organization"
        {...field('tags')}
      />
    </EditFormDialog>
  )
}
