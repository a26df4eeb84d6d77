import { useReducer } from 'react'
import type { KeptForms } from '../../kit/context/index.ts'
import { useCopyToClipboard } from '../../kit/data/index.ts'
import { Button, Notice } from '../../kit/ui/index.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import type { ReviewFinding } from '../record/review.ts'

interface LeftOverProps {
  drafts: KeptForms
  findings: readonly ReviewFinding[]
}

/** Text that the user was writing for findings that the review no longer has. */
export function OrphanedClauseDrafts({ drafts, findings }: LeftOverProps) {
  const [, rerender] = useReducer((count: number) => count + 1, 0)
  const leftOverNames = drafts
    .names()
    .filter((name) => !findings.some(({ id }) => String(id) === name))
  return leftOverNames.map((name) => (
    <OrphanedClauseDraft
      key={name}
      text={toTextOrEmpty(toObjectOrEmpty(drafts.getOrCreate(name).store.getState())['draft'])}
      onDiscard={() => {
        drafts.discard(name)
        rerender()
      }}
    />
  ))
}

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
