import { useLoadRecord } from '../../../kit/data/index.ts'
import { useState } from 'react'
import { Notice, Section, Skeleton } from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { loadServiceRequestConversation, type SpokenMessage } from './conversations.ts'
import { CallRecordingPlayer } from './CallRecordingPlayer.tsx'

interface ConversationProps {
  id: number
  source: string
}

const TITLES: Partial<Record<string, string>> = {
  chat: 'View Chat Transcript',
  widget: 'View Widget Conversation',
  phone: 'View Call Transcript & Recording',
  email: 'View Email Thread',
  manual: 'View Details',
}

/** The conversation or call that a request came from. It is loaded when the user expands it. */
export const ConversationSection = (props: ConversationProps) => (
  <Section
    title={TITLES[props.source] ?? 'View Conversation'}
    icon="chat"
    mountOnOpen
    hidesTitleFromAssistant
  >
    <ConversationContent {...props} />
  </Section>
)

const NO_RECORDING_LINK =
  'The transcript is available, but no playable recording link was returned. Refresh the recording to try again.'

function ConversationContent({ id, source }: ConversationProps) {
  const load = useLoadRecord(['conversation', id], (signal) =>
    loadServiceRequestConversation(id, signal),
  )
  const [reloadCount, setReloadCount] = useState(1)
  const reloadConversation = async () => {
    await load.reload()
    setReloadCount((count) => count + 1)
  }
  const {
    messages = [],
    recording_url: recordingUrl,
    source_type,
    recording_notice,
  } = load.data ?? {}
  // The conversation can be a call even if the request has another source.
  const isCall = source === 'phone' || source_type === 'vapi_call'
  return (
    <>
      {load.error && (
        <Notice
          tone="error"
          retryLabel="Refresh recording"
          retrying={load.refreshing}
          onRetry={() => void reloadConversation()}
        >
          {load.error}
        </Notice>
      )}
      {load.loading && <Skeleton shape="text" />}
      {recordingUrl ? (
        <CallRecordingPlayer
          // Restart the player after each reload, even if the URL is still the same.
          key={`${recordingUrl} ${reloadCount}`}
          url={recordingUrl}
          refreshing={load.refreshing}
          onRefresh={() => void reloadConversation()}
        />
      ) : (
        load.data &&
        isCall && (
          <div className="qv-request-recording">
            <h4>Recording</h4>
            <p>Recording playback is currently unavailable.</p>
            <Notice
              tone="warning"
              retryLabel="Refresh recording"
              retrying={load.refreshing}
              onRetry={() => void reloadConversation()}
            >
              {recording_notice || NO_RECORDING_LINK}
            </Notice>
          </div>
        )
      )}
      {messages.length > 0 && (
        <ol className="qv-request-messages">
          {messages.map((message, index) => (
            <TranscriptMessage key={index} {...message} />
          ))}
        </ol>
      )}
      {load.data && messages.length === 0 && !recordingUrl && (
        <p>No transcript available for this request.</p>
      )}
    </>
  )
}

const ROLES: Partial<Record<string, string>> = {
  user: 'Client',
  client: 'Client',
  caller: 'Caller',
  assistant: 'Quorvin',
  system: 'System',
}

const SERVICE_ROLES = new Set(['assistant', 'system'])

function TranscriptMessage({ role, content, timestamp }: SpokenMessage) {
  const time = formatDateTime(timestamp, { year: false })
  return (
    <li data-ours={SERVICE_ROLES.has(role) || undefined}>
      <strong>{ROLES[role] ?? titleCaseKey(role)}</strong>
      {time && <small>{time}</small>}
      <p>{content}</p>
    </li>
  )
}
