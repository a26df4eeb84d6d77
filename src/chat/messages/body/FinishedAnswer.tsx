import type { ChatMessage } from '../../engine/records.ts'
import { useChatState } from '../../useChatState.tsx'
import { EmailInboxButton, MessageCard } from './cards/MessageCard.tsx'
import { SystemNotificationHtml } from './notice/SystemNotificationHtml.tsx'
import { RouteMapCard } from './route/RouteMapCard.tsx'
import { RouteStartingPointRequest } from './route/RouteStartingPointRequest.tsx'
import { AnswerText } from './text/AnswerText.tsx'
import { splitMessageCards } from './text/cards.ts'

/** A finished answer: its text with embedded cards, and content from its metadata. */
export default function FinishedAnswer({ message }: { message: ChatMessage }) {
  const { content, renderMode, toolMeta = {} } = message
  const { travel_route: route, travel_location_required: request } = toolMeta
  const emailReview = useUnlinkedEmailReviewId(message)
  return (
    <>
      {emailReview && <EmailInboxButton icon="mail" runUuid={emailReview} />}
      {renderMode === 'system_notification_html' ? (
        <SystemNotificationHtml html={content} />
      ) : (
        <div className="qv-md">
          {splitMessageCards(content).map((segment, index) =>
            segment.kind === 'md' ? (
              <AnswerText key={index} text={segment.text} />
            ) : (
              <MessageCard key={index} card={segment} />
            ),
          )}
        </div>
      )}
      {route !== undefined && <RouteMapCard route={route} />}
      {request && <RouteStartingPointRequest request={request} />}
    </>
  )
}

/**
 * Returns the ID of the email review that this answer has started. Returns null if there is none,
 * or if the answer's text already contains a card for it.
 */
function useUnlinkedEmailReviewId({
  storedId,
  clientRequestId,
  content,
}: ChatMessage): string | null {
  const review = useChatState(({ threadId, emailReviews }) => threadId && emailReviews[threadId])
  if (!review || (review.answerId !== storedId && review.answerId !== clientRequestId)) return null
  const isInText = splitMessageCards(content).some(({ kind }) => kind === 'email_triage')
  return isInText ? null : review.runUuid
}
