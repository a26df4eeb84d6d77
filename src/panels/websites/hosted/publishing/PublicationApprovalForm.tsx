/*
 * Asks the user to approve a waiting draft and sends the approval for the version they have read.
 * The component has its own action runner, which provides the busy state and the error text. After
 * an answer from the site, it shows the outcome, hides itself, notifies the parent and refreshes
 * the connection's data.
 */
import { useState } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import { Button, ActionError } from '../../../../kit/ui/index.ts'
import { object, text } from '../../../../lib/read.ts'
import type { SiteConnection } from '../createSiteConnection.ts'

interface ApprovalProps {
  connection: SiteConnection
  /** Title of the draft. */
  title: string
  occurrenceId: string | number
  /** Identifies the version of the draft that the user has read. */
  hash: string | number | null
  /** Whether there are unsaved changes, which wouldn't be published. */
  isChanged: boolean
  toast: (text: string) => void
  onApproved: () => void
}

/** Lets the user approve a draft, which is then published. */
export function PublicationApprovalForm(props: ApprovalProps) {
  const { connection, title, occurrenceId, hash, isChanged, toast, onApproved } = props
  const action = useActionRunner()
  const [isApproved, setApproved] = useState(false)
  const approvePublication = () =>
    action.run('approve', title, async () => {
      // Checked before the request, so nothing is approved. The message appears below the button
      // like any other error of this action.
      if (isChanged) throw new Error('Save your changes before approving publication.')
      const { status } = await connection.update(
        'program-approve',
        { occurrence_id: occurrenceId, expected_hash: hash },
        object({ status: text }),
      )
      // A status without its own message is shown as it is, for example "Approval status: queued".
      toast(OUTCOME_MESSAGES[status] ?? `Approval status: ${status}`)
      setApproved(true)
      onApproved()
      void connection.refreshes.run()
    })
  if (isApproved) return null
  return (
    <div className="qv-site-approval qv-shape-container">
      <p>This draft is waiting for publication approval.</p>
      <Button tone="primary" busy={action.busy} onClick={() => void approvePublication()}>
        Approve publication
      </Button>
      <ActionError>{action.getError('approve')}</ActionError>
    </div>
  )
}

/**
 * `Partial` makes a lookup possibly undefined, so the type checker sees that callers need a
 * fallback.
 */
const OUTCOME_MESSAGES: Partial<Record<string, string>> = {
  verified: 'Approved and published.',
  scheduled: 'Approved. Publication is scheduled.',
}
