import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  createNotesConflictCheck,
  useFlashMessage,
  usePoll,
  useLoadRecord,
  useVersionedForm,
} from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  HintText,
  VirtualList,
  PanelFrame,
  RecordOrStatus,
  ActionError,
  Section,
  StatisticCard,
  StatisticCards,
  TextAreaField,
  useAnnounceStateChange,
} from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import {
  getCategoryTone,
  formatChatCategory,
  formatChatAge,
  formatChatTimestamp,
  loadTranscript,
  saveChatNotes,
  getChatStatusTone,
  getVisitorName,
  type WebsiteConversation,
} from '../chats.ts'
import { ChatMessageBubble } from './ChatMessageBubble.tsx'
import '../website-chat.css'

interface WebsiteChatTranscriptPanelProps extends PanelProps {
  conversationId: number | null
}

export default function WebsiteChatTranscriptPanel(props: WebsiteChatTranscriptPanelProps) {
  const { conversationId, ...frame } = props
  const load = useLoadRecord(
    ['website chat', conversationId],
    (signal) => loadTranscript(conversationId ?? 0, signal),
    { enabled: conversationId !== null, reloadOn: ['websites'] },
  )
  const { conversation } = load.data ?? {}
  usePoll(() => load.refreshInBackground(isAlwaysValid), {
    everyMs: 8000,
    enabled: conversation?.summary_state === 'pending',
  })
  usePanelAdapter({ view: 'website_conversation:detail', loading: load.loading })
  // Announce the visitor, because the panel has the same title for all conversations.
  useAnnounceStateChange(conversation?.id ?? null, conversation && getVisitorName(conversation))

  return (
    <PanelFrame
      {...frame}
      toolGroup="communications"
      icon="chat"
      title="Chat Transcript"
      note={
        conversation &&
        [getVisitorName(conversation), conversation.visitor_email].filter(Boolean).join(' — ')
      }
      noteLabel="Panel details"
      closeLabel="Close"
    >
      <RecordOrStatus loadState={load}>
        {({ conversation: chat, messages, can_work }) => (
          <>
            <Section title="Visitor & conversation details" isCollapsedOnPhone toolGroup="comm">
              <VisitorDetails chat={chat} messageCount={messages.length} />
            </Section>
            <section className="qv-chat-card">
              <h3>AI Summary</h3>
              <p>
                {chat.summary ||
                  (MISSING_SUMMARY_TEXTS[chat.summary_state] ??
                    'The summary is unavailable right now. The full conversation is below.')}
              </p>
              {chat.summary_stale && (
                <HintText>
                  This is an earlier summary. Read the latest messages below while the update is
                  pending or unavailable.
                </HintText>
              )}
            </section>
            <section className="qv-chat-card">
              <h3>Transcript</h3>
              {messages.length === 0 ? (
                <p>No messages.</p>
              ) : (
                <div className="qv-comm-transcript">
                  <VirtualList>
                    {messages.map((message) => (
                      <ChatMessageBubble
                        key={message.id}
                        message={message}
                        visitorName={getVisitorName(chat)}
                      />
                    ))}
                  </VirtualList>
                </div>
              )}
            </section>
            <ChatNotesForm
              key={chat.id}
              chat={chat}
              canWork={can_work}
              onSaved={(admin_notes) =>
                load.setData((current) => ({
                  ...current,
                  conversation: { ...current.conversation, admin_notes },
                }))
              }
            />
          </>
        )}
      </RecordOrStatus>
    </PanelFrame>
  )
}

/** Background updates can always be displayed, because the form keeps unsaved notes. */
const isAlwaysValid = () => true

const MISSING_SUMMARY_TEXTS: Record<string, string> = {
  pending: 'Preparing a summary… You can read the full conversation below.',
  waiting: 'Waiting for the visitor’s first message.',
}

function VisitorDetails({
  chat,
  messageCount,
}: {
  chat: WebsiteConversation
  messageCount: number
}) {
  const { visitor_email: email, visitor_phone: phone, visitor_ip: ip } = chat
  const { category, status } = chat
  const activity = getConversationActivity(chat)
  return (
    <StatisticCards className="qv-chat-facts">
      <StatisticCard
        label="Visitor"
        value={getVisitorName(chat)}
        note={
          (email || phone) && (
            <>
              {email && <a href={`mailto:${email}`}>{email}</a>}
              {phone && <span>{phone}</span>}
            </>
          )
        }
      />
      <StatisticCard
        label="Category"
        value={<Badge tone={getCategoryTone(category)}>{formatChatCategory(category)}</Badge>}
        note={status && <Badge tone={getChatStatusTone(status)}>{status}</Badge>}
      />
      <StatisticCard
        label="Messages"
        value={formatCount(messageCount)}
        note={formatChatTimestamp(chat.created_at)}
      />
      <StatisticCard
        label="Activity"
        value={activity.label}
        tone={activity.tone}
        note={
          (activity.since || ip) && (
            <>
              {activity.since && <span>{formatChatAge(activity.since)}</span>}
              {ip && <span>IP: {ip}</span>}
            </>
          )
        }
      />
    </StatisticCards>
  )
}

/** Returns whether the conversation is active, or since when it has been relayed or closed. */
function getConversationActivity({ relayed_at, closed_at }: WebsiteConversation) {
  if (relayed_at) return { label: '✓ Relayed', since: relayed_at, tone: 'info' } as const
  if (closed_at) return { label: 'Closed', since: closed_at, tone: undefined } as const
  return { label: 'Active', since: '', tone: 'success' } as const
}

interface NotesProps {
  chat: WebsiteConversation
  canWork: boolean
  onSaved: (notes: string) => void
}

function ChatNotesForm({ chat, canWork, onSaved }: NotesProps) {
  const [savedMessage, flashMessage] = useFlashMessage(2500)
  // If someone else has changed the notes, the first save fails and shows them. Saving again
  // overwrites them. The check remembers this, so keep the same one for all saves.
  const [throwIfNotesConflict] = useState(createNotesConflictCheck)
  const { form } = useVersionedForm(
    chat.admin_notes,
    (notesDraft) => ({ notesDraft }),
    async ({ notesDraft }, baseNotes) => {
      await saveChatNotes(chat.id, notesDraft, (latestNotes) =>
        throwIfNotesConflict(latestNotes, notesDraft, baseNotes),
      )
      flashMessage('✓ Saved')
      onSaved(notesDraft)
      return notesDraft
    },
  )
  return (
    <form className="qv-chat-card" onSubmit={form.submit}>
      <TextAreaField
        label="Admin Notes"
        placeholder="Add notes about this conversation..."
        rows={3}
        readOnly={!canWork}
        {...form.field('notesDraft')}
      />
      <ActionError>{form.error}</ActionError>
      <footer>
        <span role="status">{!form.dirty && savedMessage}</span>
        <Button type="submit" tone="primary" size="small" busy={form.saving} disabled={!canWork}>
          Save Notes
        </Button>
      </footer>
    </form>
  )
}
