import { Sparkle } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'
import './work.css'

interface AssistantWorkHeaderProps {
  /** URL of the assistant's avatar. Null if answers have no avatar. */
  avatarUrl: string | null
  isStreaming: boolean
  /** The progress of the answer, or its summary. */
  children: ReactNode
}

/** The assistant's name or avatar, and the progress of the answer. */
export function AssistantWorkHeader({
  avatarUrl,
  isStreaming,
  children,
}: AssistantWorkHeaderProps) {
  const persona = useSession(personaName)
  return (
    <div className="qv-chat-work-header">
      {avatarUrl ? (
        <AssistantAvatar key={avatarUrl} url={avatarUrl} />
      ) : (
        !isStreaming && (
          <span className="qv-chat-persona">
            <Sparkle size={16} aria-hidden />
            <b>{persona}</b>
          </span>
        )
      )}
      <div className="qv-chat-work-status">{children}</div>
    </div>
  )
}

function AssistantAvatar({ url }: { url: string }) {
  const [isBroken, setBroken] = useState(false)
  const persona = useSession(personaName)
  if (isBroken) return null
  return (
    <img
      className="qv-chat-avatar"
      src={shellAssetUrl(url)}
      alt={`${persona} avatar`}
      loading="lazy"
      onError={() => setBroken(true)}
    />
  )
}
