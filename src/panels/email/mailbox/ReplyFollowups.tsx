/*
 * Shows the reminders about email replies in two tabs, one for each direction, and lets the user
 * mark them as done. The component keeps only the chosen tab; the follow-ups themselves belong to
 * the parent. Marking one as done sends a request and then calls the parent, whose new list makes
 * the row disappear.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, EmptyState, ErrorNotices, List, PanelTabs, Row } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { useRequestQueue } from '../useRequestQueue.ts'
import { requestMailbox, type ReplyFollowup } from './mailbox.ts'

interface FollowupsProps {
  followups: readonly ReplyFollowup[]
  /**
   * Called after a follow-up was saved as done. It has to bring in a new list, because nothing
   * here removes the row.
   */
  onDone: () => Promise<unknown>
}

export function ReplyFollowups({ followups, onDone }: FollowupsProps) {
  // One runner serves all rows. Each row has its own action name, built from the follow-up's ID,
  // so only the button that was clicked shows as busy.
  const action = useActionRunner()
  const queueRequest = useRequestQueue()
  const markFollowupDone = ({ id, subject }: ReplyFollowup) =>
    void action.run(`finish ${id}`, subject, async () => {
      // If this request fails, the next step is skipped: the row stays in the list and the error
      // appears above it.
      await queueRequest(() =>
        requestMailbox(path`/followups/${id}`, { method: 'PATCH', json: { status: 'done' } }),
      )
      // Awaited so that the button stays busy until the parent has finished, not just until the
      // request has.
      await onDone()
    })
  // Has to be one of the values in DIRECTIONS, or no tab would match at first.
  const [direction, setDirection] = useState('needs_my_reply')
  const visibleFollowups = followups.filter((followup) => followup.direction === direction)
  // Counts in the full list, not the visible one. With three follow-ups to answer and one to wait
  // for, the tabs show 3 and 1, whichever is open.
  const countFollowupsWithDirection = (value: string) =>
    followups.filter((followup) => followup.direction === value).length
  return (
    <>
      <PanelTabs
        label="Follow-up type"
        value={direction}
        onChange={setDirection}
        options={DIRECTIONS.map((option) => ({
          ...option,
          count: countFollowupsWithDirection(option.value),
        }))}
      />
      <ErrorNotices actionRunner={action} />
      {visibleFollowups.length === 0 ? (
        <EmptyState
          icon="clock"
          title={direction === 'waiting' ? 'No replies to chase' : 'No replies on your list'}
          text="In Inbox Triage, open an email, choose Follow up and set a reminder. Quorvin keeps track here."
        />
      ) : (
        <List>
          {visibleFollowups.map((followup) => (
            <Row
              key={followup.id}
              startContent="clock"
              title={followup.subject}
              note={[
                followup.correspondent,
                followup.due_at && `Reminder: ${formatDateTime(followup.due_at)}`,
              ]
                .filter(Boolean)
                .join(' · ')}
              actions={
                <Button
                  size="small"
                  icon="check"
                  busy={action.isBusy(`finish ${followup.id}`)}
                  hidesRow
                  onClick={() => markFollowupDone(followup)}
                >
                  Mark done
                </Button>
              }
            />
          ))}
        </List>
      )}
    </>
  )
}

/**
 * The values are compared with the direction of each follow-up, so they must match it exactly.
 * Declaring the list below the component works because it is read only when the component renders.
 */
const DIRECTIONS = [
  { value: 'needs_my_reply', label: 'Needs my reply' },
  { value: 'waiting', label: 'Waiting for a reply' },
]
