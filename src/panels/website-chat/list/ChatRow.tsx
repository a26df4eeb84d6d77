/*
 * Renders one conversation in the list, with its visitor, badges, summary and times, and lets the
 * user open or dismiss it. The row keeps no copy of the conversation: it reports to the parent
 * through callbacks, and the parent supplies the data.
 */
import { memo } from 'react'
import { useClock } from '../../../kit/data/index.ts'
import { Badge, InlineConfirmation, HintText, IconButton, Row } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  getCategoryTone,
  formatChatCategory,
  dismissChat,
  formatChatAge,
  formatChatTimestamp,
  getChatStatusTone,
  getVisitorName,
  type WebsiteConversation,
} from '../chats.ts'

interface ChatRowProps {
  chat: WebsiteConversation
  canWork: boolean
  onView: (conversationId: number) => void
  onDismissed: (conversationId: number) => void
}

/**
 * `memo` skips rendering while the props are identical. This works because `mergeChatSummaries`
 * returns the same object for a chat whose summary hasn't changed, but it also needs callbacks
 * that stay the same between renders.
 */
export const ChatRow = memo(function ChatRow(props: ChatRowProps) {
  const { chat, canWork, onView, onDismissed } = props
  const { id, visitor_email, category, status, message_count, created_at, relayed_at } = chat
  // Computed even if the conversation wasn't relayed, since hooks can't be called conditionally.
  // The age is displayed only if `relayed_at` is set.
  const relayedAge = useClock(60_000, (now) => formatChatAge(relayed_at, now))
  const facts = [formatChatTimestamp(created_at), formatCountWithNoun(message_count, 'message')]
  return (
    <Row
      className="qv-chat-row"
      title={
        <>
          {getVisitorName(chat)}
          {visitor_email && <HintText as="span">{visitor_email}</HintText>}
          <Badge pill tone={getCategoryTone(category)}>
            {formatChatCategory(category)}
          </Badge>
          {status && (
            <Badge pill tone={getChatStatusTone(status)}>
              {status}
            </Badge>
          )}
        </>
      }
      note={
        <>
          <ChatSummary chat={chat} />
          <HintText as="span">
            {facts.filter(Boolean).join(' · ')}
            {relayed_at && <b> ✓ Relayed {relayedAge}</b>}
          </HintText>
        </>
      }
      onOpen={() => onView(id)}
      actions={
        <InlineConfirmation
          question="Dismiss?"
          confirmLabel="Yes"
          recordName={getVisitorName(chat)}
          disabled={!canWork}
          hidesRow
          onConfirm={async () => {
            // Must finish before the parent is told. If the request fails, `onDismissed` isn't
            // called and the error goes to the confirmation.
            await dismissChat(id)
            onDismissed(id)
          }}
          trigger={(button) => (
            <IconButton icon="close" label="Dismiss" disabled={!canWork} {...button} />
          )}
        />
      }
    />
  )
})

/**
 * Any other state without a summary gets the "unavailable" text in `ChatSummary`.
 */
const MISSING_SUMMARY_TEXTS: Record<string, string> = {
  pending: 'Preparing a summary…',
  waiting: 'Waiting for the visitor’s first message.',
}

/**
 * An existing summary is shown whatever the state is. The state then matters only if the summary
 * is stale: "unavailable" says that the update failed to arrive, and other values say that it is
 * in progress.
 */
function ChatSummary({ chat }: { chat: WebsiteConversation }) {
  const { summary, summary_state: state, summary_stale, summary_excerpt: excerpt } = chat
  if (summary)
    return (
      <>
        <span className="qv-chat-summary">{summary}</span>
        {summary_stale && (
          <HintText as="span">
            {state === 'unavailable'
              ? 'Earlier summary · update unavailable; open the latest messages.'
              : 'Earlier summary · updating for the latest messages…'}
          </HintText>
        )}
      </>
    )
  // Without a summary, the visitor's latest message gives the user something to go by, if there is
  // one.
  return (
    <>
      <span>
        {MISSING_SUMMARY_TEXTS[state] ??
          'Summary unavailable right now. Open the conversation to read every message.'}
      </span>
      {excerpt && <span className="qv-chat-summary">Latest visitor message: {excerpt}</span>}
    </>
  )
}
