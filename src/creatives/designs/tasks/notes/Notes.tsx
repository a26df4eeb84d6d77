/*
 * Renders a text area bound to the open design's `notes`, with a character count and a button that
 * prefills the assistant chat. Edits go to the document through `changeDocument`, so they make up
 * part of the design and are saved with it. The chat prompt carries the design's ID and revision
 * rather than the text of the notes.
 */
import { Button, HintText, TextAreaField, Toolbar } from '../../../../kit/ui/index.ts'
import { formatCount } from '../../../../lib/text.ts'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { useOpenDesignState, useStudio } from '../../../panel/useStudio.ts'
import { changeDocument } from '../../session/changeDocument.ts'
import { createDesignNotesPrompt } from '../prompts.ts'

/**
 * Shared by the field's limit and the counter below it, so the two can't drift apart.
 */
const MAX_LENGTH = 12_000

const IDEAS = ['Draft wording', 'Decisions made', 'Questions for later']

/** The "Notes" section with the user's own notes about the design. */
export default function Notes() {
  const { prefillChat, busy, design } = useStudio()
  // The chat button needs `saved` and no `dirty` changes, because its prompt points to a saved
  // revision. It also stays disabled while the notes contain nothing but whitespace, although the
  // counter does include whitespace.
  const { notes, readOnly, dirty, saved } = useOpenDesignState((state) => ({
    notes: state.document?.notes ?? '',
    readOnly: state.readOnly,
    dirty: state.dirty,
    saved: state.saved,
  }))
  return (
    <>
      <CreativeTaskHeader section="Notes" />
      <HintText>Ideas to keep here: {IDEAS.join(' · ')}</HintText>
      <TextAreaField
        label="Your notes"
        assistantFieldName="creative_notes"
        rows={8}
        maxLength={MAX_LENGTH}
        placeholder="Jot down an idea, a decision, or wording to try…"
        value={notes}
        disabled={readOnly}
        onChange={(text) => changeDocument(design, { notes: text }, { undoStep: 'notes' })}
      />
      <HintText>
        {formatCount(notes.length)} / {formatCount(MAX_LENGTH)} characters · Saved with this design
      </HintText>
      <Toolbar>
        <Button
          disabled={busy || dirty || !saved || !notes.trim()}
          onClick={() => saved && prefillChat(createDesignNotesPrompt(saved.id, saved.revision))}
        >
          Discuss notes with Quorvin
        </Button>
      </Toolbar>
    </>
  )
}
