/*
 * Shows a notice for each draft in the map whose finding is gone, where the text can be copied or
 * discarded. The parent owns the map and it is changed in place, so this component must trigger
 * its own redraw after a deletion.
 */
import { useReducer } from 'react'
import { useCopy, useUnsaved } from '../../kit/data/index.ts'
import { Button, Notice } from '../../kit/ui/index.ts'
import type { ReviewFinding } from '../record/review.ts'
import { leftOver, type ClauseDrafts } from './clauseDrafts.ts'

interface LeftOverProps {
  drafts: ClauseDrafts
  findings: readonly ReviewFinding[]
}

/** What the user was writing for findings that the review has dropped meanwhile. */
export function LeftOverClauses({ drafts, findings }: LeftOverProps) {
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  return leftOver(drafts, findings).map(([id, text]) => (
    <LeftOver
      key={id}
      text={text}
      onDiscard={() => {
        // Deleting from a Map doesn't tell React anything; the counter makes `leftOver` run again
        // without this entry.
        drafts.delete(id)
        drawAgain()
      }}
    />
  ))
}

function LeftOver({ text, onDiscard }: { text: string; onDiscard: () => void }) {
  const { said, copy } = useCopy()
  const unsaved = useUnsaved(text)
  return (
    <Notice tone="warning">
      The review no longer has the finding that you were writing this for:
      <q className="qv-clause">{text}</q>
      <span className="qv-clause-actions">
        <Button size="small" onClick={() => void copy(text)}>
          {said ?? 'Copy text'}
        </Button>
        <Button
          size="small"
          tone="quiet"
          onClick={() => {
            // Comes first, because `onDiscard` removes this notice.
            unsaved.giveUp()
            onDiscard()
          }}
        >
          Discard text
        </Button>
      </span>
    </Notice>
  )
}
