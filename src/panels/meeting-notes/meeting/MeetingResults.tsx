import type { ReactNode } from 'react'
import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { Button, Section } from '../../../kit/ui/index.ts'
import type { Meeting } from '../meetings.ts'

interface PartProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** A section of the meeting notes, which can be collapsed on phones. */
export const NotesSection = (props: PartProps) => (
  <Section toolGroup="work" collapsible="phone" hidesTitleFromAssistant {...props} />
)

/**
 * Shows what the service has created from a meeting's transcript: a summary, action items and a
 * follow-up email.
 */
export function MeetingResults({ meeting }: { meeting: Meeting }) {
  const { summary, action_items: items, follow_up_email: email } = meeting
  return (
    <>
      {summary && (
        <NotesSection title="Summary" initiallyOpen>
          <p className="qv-meeting-text">{summary}</p>
        </NotesSection>
      )}
      {items.length > 0 && (
        <NotesSection title="Action Items">
          <ol className="qv-meeting-items">
            {items.map(({ assignee, task, deadline }, index) => (
              <li key={index}>
                {assignee && <strong>{assignee}: </strong>}
                {task}
                {deadline && <small> (Due: {deadline})</small>}
              </li>
            ))}
          </ol>
        </NotesSection>
      )}
      {email && (
        <NotesSection title="Follow-up Email Draft">
          <FollowUpEmailDraft text={email} />
        </NotesSection>
      )}
    </>
  )
}

function FollowUpEmailDraft({ text }: { text: string }) {
  const { result, copy } = useCopyToClipboard()
  return (
    <div className="qv-meeting-draft qv-shape-container">
      <p className="qv-meeting-text">{text}</p>
      <Button size="small" onClick={() => void copy(text)}>
        {result ?? 'Copy'}
      </Button>
    </div>
  )
}

export const Notes = ({ meeting: { notes } }: { meeting: Meeting }) =>
  notes && (
    <NotesSection title="Notes">
      <p className="qv-meeting-text">{notes}</p>
    </NotesSection>
  )
