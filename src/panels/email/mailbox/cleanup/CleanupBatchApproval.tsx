/*
 * Shows the last step before a cleanup batch runs: what will move, from where to where, and a
 * checkbox that unlocks the approval. Agreement is tied to the token of the batch instead of being
 * a plain yes or no. The component sends no requests; it passes a command to the parent and reads
 * the progress from the parent's action runner.
 */
import { useState } from 'react'
import type { Action } from '../../../../kit/data/index.ts'
import { Button, CheckboxField, Notice, Toolbar } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { getCleanupActionLabel, type CleanupRun, type CleanupCommand } from './cleanup.ts'

interface BatchApprovalProps {
  cleanup: CleanupRun
  actionRunner: Action
  /**
   * Receives "approve" or "edit". The parent has to run the approval under the name "approve",
   * because the button looks up its busy state by that name.
   */
  onCommand: (command: CleanupCommand) => void
}

/**
 * Asks the user to approve moving the selected emails. Shows their number, their folder and the
 * destination.
 */
export function CleanupBatchApproval({ cleanup, actionRunner, onCommand }: BatchApprovalProps) {
  const { approval, review_token } = cleanup
  /** Token of the batch that the user has agreed to. Each new batch has another one. */
  const [agreedToken, setAgreedToken] = useState<string | null>(null)
  // Derived on each render, so that agreement ends by itself when the batch changes. If the user
  // ticks the box for token "A" and the cleanup then has token "B", the comparison fails, the box
  // is clear again and the approval button is disabled.
  const hasAgreed = agreedToken === review_token
  // Comes after the state hook, because hooks must run in the same order on every render.
  if (!approval) return null
  return (
    <section className="qv-cleanup-approval">
      <h5 className="qv-mailbox-group">Confirm this batch</h5>
      <p>
        <b>
          {getCleanupActionLabel(approval.action) ?? 'Move approved groups'}:{' '}
          {formatCountWithNoun(approval.count, 'email')}
        </b>
        <br />
        From {cleanup.folder_label} to <b>{approval.destination_label}</b>, in {cleanup.inbox}.
      </p>
      <Notice>
        Important mail may be included. Your provider can automatically delete mail in Junk or
        Trash. Quorvin never permanently deletes or empties Trash. Recovery depends on the provider
        and is not guaranteed.
      </Notice>
      <CheckboxField
        label="I reviewed these groups and authorize this exact batch and destination."
        value={hasAgreed}
        onChange={(isChecked) => setAgreedToken(isChecked ? review_token : null)}
      />
      <Toolbar>
        <Button
          tone="primary"
          busy={actionRunner.isBusy('approve')}
          disabled={!hasAgreed || actionRunner.busy}
          onClick={() => onCommand('approve')}
        >
          {actionRunner.isBusy('approve') ? 'Starting…' : 'Approve and start batch'}
        </Button>
        <Button disabled={actionRunner.busy} onClick={() => onCommand('edit')}>
          Change selection
        </Button>
      </Toolbar>
    </section>
  )
}
