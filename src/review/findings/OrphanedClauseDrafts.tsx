/*
 * Compares the names of the kept forms with the ids in the review and shows a notice for each form
 * that has no finding any more. The text is read from the form's store, and discarding goes back
 * to `drafts`, which the parent owns.
 */
import { useReducer } from 'react'
import type { KeptForms } from '../../kit/context/index.ts'
import { useCopyToClipboard } from '../../kit/data/index.ts'
import { Button, Notice } from '../../kit/ui/index.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import type { ReviewFinding } from '../record/review.ts'

interface OrphanedClauseDraftsProps {
  drafts: KeptForms
  findings: readonly ReviewFinding[]
}

/** Text that the user was writing for findings that the review no longer has. */
export function OrphanedClauseDrafts({ drafts, findings }: OrphanedClauseDraftsProps) {
  const [, rerender] = useReducer((count: number) => count + 1, 0)
  // Form names are strings, so ids are converted before comparing: the form '7' is orphaned once
  // no finding has the id 7.
  const orphanedNames = drafts
    .names()
    .filter((name) => !findings.some(({ id }) => String(id) === name))
  return orphanedNames.map((name) => (
    <OrphanedClauseDraft
      key={name}
      text={getDraftText(drafts, name)}
      onDiscard={() => {
        drafts.discard(name)
        // `drafts` is still the same object after the discard, so a render has to be forced to
        // read the names again.
        rerender()
      }}
    />
  ))
}

/** Returns the text in the `draft` field of `FindingReplacementText`. */
const getDraftText = (drafts: KeptForms, name: string): string =>
  toTextOrEmpty(toObjectOrEmpty(drafts.getOrCreate(name).store.getState())['draft'])

function OrphanedClauseDraft({ text, onDiscard }: { text: string; onDiscard: () => void }) {
  const { result, copy } = useCopyToClipboard()
  return (
    <Notice tone="warning">
      The finding you were writing this for is no longer in the review:
      <q className="qv-clause">{text}</q>
      <span className="qv-clause-actions">
        <Button size="small" onClick={() => void copy(text)}>
          {result ?? 'Copy text'}
        </Button>
        <Button size="small" tone="quiet" onClick={onDiscard}>
          Discard text
        </Button>
      </span>
    </Notice>
  )
}
