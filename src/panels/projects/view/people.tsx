import { Badge, List, Row } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { parseTimeFromService, formatTimeAgo } from '../../../lib/time.ts'
import type { ProjectMember, ProjectThread } from '../projects.ts'
import { ProjectSection } from './ProjectSection.tsx'

export const Members = ({ members }: { members: readonly ProjectMember[] }) => (
  <ProjectSection title={`Team Members (${members.length})`}>
    {members.length === 0 && <p>No team members assigned.</p>}
    <List>
      {members.map(({ id, preferred_name, name, email, role }) => (
        <Row
          key={id}
          title={preferred_name || name}
          note={email}
          endContent={role && <Badge tone={TONES[role] ?? 'success'}>{titleCaseKey(role)}</Badge>}
        />
      ))}
    </List>
  </ProjectSection>
)

const TONES: Partial<Record<string, 'error' | 'info'>> = { admin: 'error', staff: 'info' }

interface ConversationsProps {
  threads: readonly ProjectThread[]
  onOpen: (threadId: number) => void
}

/** Maximum number of a project's conversations that the service sends. */
const MAX_CONVERSATIONS = 20

export const Conversations = ({ threads, onOpen }: ConversationsProps) => (
  <ProjectSection title={`Conversations (${threads.length})`}>
    {threads.length === 0 && (
      <>
        <p>No conversations linked to this project yet.</p>
        <p>Use "Move Thread" in Quorvin to associate conversations with this project.</p>
      </>
    )}
    <List>
      {threads.map((thread) => (
        <Row
          key={thread.id}
          className="qv-project-thread"
          title={
            <a
              // The URL is only for opening the conversation in a new tab. A normal click opens it
              // in this tab.
              href={`/v2/chat?thread=${thread.id}`}
              onClick={(event) => {
                if (event.metaKey || event.ctrlKey || event.shiftKey) return
                event.preventDefault()
                onOpen(thread.id)
              }}
            >
              {thread.title || 'Untitled Thread'}
            </a>
          }
          note={formatLastUpdateAndOwner(thread)}
        />
      ))}
    </List>
    {threads.length >= MAX_CONVERSATIONS && (
      <p>Showing most recent {MAX_CONVERSATIONS} conversations.</p>
    )}
  </ProjectSection>
)

function formatLastUpdateAndOwner({ updated_at, owner_name, is_owner }: ProjectThread): string {
  const updatedAt = parseTimeFromService(updated_at, { ifNoZone: 'local' })
  const ownerText = owner_name && is_owner === false && `by ${owner_name}`
  return [updatedAt && `Updated ${formatTimeAgo(updatedAt)}`, ownerText].filter(Boolean).join(' · ')
}
