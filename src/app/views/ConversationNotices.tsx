import { Users } from 'lucide-react'
import { useStore } from '../../kit/data/index.ts'
import { Button } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'

/** Notes above the messages that say who else can read them. */
export function ConversationNotices() {
  return (
    <>
      <ProjectNote />
      <SharedConversationNotice />
    </>
  )
}

function ProjectNote() {
  const { chat } = useApp()
  const { name, isContextOpen } = useStore(chat, ({ threadId, project, sidePanel }) => ({
    name: threadId ? project?.project.project_name : undefined,
    // The workbench is a section of the project's panel, so this panel is also open if the
    // workbench is.
    isContextOpen: sidePanel === 'project_context' || sidePanel === 'workbench',
  }))
  if (!name) return null
  return (
    <p className="qv-conversation-note">
      <span>
        Project: <b>{name}</b>
      </span>
      <Button
        size="small"
        tone="quiet"
        onClick={() => chat.showSidePanel(isContextOpen ? null : 'project_context')}
      >
        {isContextOpen ? 'Hide context' : 'View context'}
      </Button>
    </p>
  )
}

function SharedConversationNotice() {
  const { chat } = useApp()
  const open = useStore(chat, ({ threadId, messages }) => (messages.length > 0 ? threadId : null))
  const isShared = useStore(
    chat.threads,
    ({ threads }) => threads.find(({ id }) => id === open)?.has_collaborators === true,
  )
  if (!isShared) return null
  return (
    <p className="qv-conversation-note">
      <Users aria-hidden />
      <span>
        <b>Shared conversation.</b> Participants can see its messages and tool results. Quorvin
        still uses each participant’s own permissions, connected tools, and private memory.
      </span>
    </p>
  )
}
