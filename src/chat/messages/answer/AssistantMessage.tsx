import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import type { LiveAnswer } from '../../engine/contract.ts'
import {
  GONE_MESSAGE_ID,
  LOAD_ERROR_MESSAGE_ID,
  TOO_LONG_MESSAGE_ID,
} from '../../engine/localMessage.ts'
import type { ActivityEntry, ChatMessage } from '../../engine/records.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { MessageActionsMenu } from '../actions/MessageActionsMenu.tsx'
import { MessageBody, StreamingMessageBody } from '../body/MessageBody.tsx'
import { MessageErrorBoundary } from './MessageErrorBoundary.tsx'
import { ScrollToMessageTop } from '../motion/ScrollToMessageTop.tsx'
import { AssistantWorkHeader } from '../work/AssistantWorkHeader.tsx'
import { LiveWorkstream } from '../work/LiveWorkstream.tsx'
import { WorkedForSummary } from '../work/WorkedForSummary.tsx'
import { AnswerFiles } from './AnswerFiles.tsx'
import { DeepResearchReportCard } from './DeepResearchReportCard.tsx'
import { PreserveSelection } from './PreserveSelection.tsx'
import { NewChatButton, ReloadConversationButton } from './RecoveryButtons.tsx'
import { ReadingAloudBadge } from './ReadingAloudBadge.tsx'
import './answer.css'

interface AnswerProps {
  message: ChatMessage
  avatarUrl: string | null
}

/** An answer of the assistant, streaming or finished. */
export function AssistantMessage({ message, avatarUrl }: AnswerProps) {
  const chat = useChatStore()
  const persona = useSession(personaName)
  const isStreaming = message.isStreaming === true
  const isNotice = message.renderMode === 'system_notification_html'
  const visibleAvatarUrl = isNotice ? null : avatarUrl
  return (
    <article
      aria-label={persona}
      className="qv-chat-answer"
      data-qv-chat-avatar={visibleAvatarUrl ? 'true' : undefined}
    >
      <ScrollToMessageTop isStreaming={isStreaming}>
        <div className="qv-chat-bubble qv-shape-bubble" data-qv-chat-role="assistant">
          <PreserveSelection>
            {isStreaming ? (
              <StreamingAnswerContent
                message={message}
                answer={chat.getLiveAnswer(message.id) ?? EMPTY_ANSWER}
                avatarUrl={visibleAvatarUrl}
              />
            ) : (
              <FinishedAnswerContent message={message} avatarUrl={visibleAvatarUrl} />
            )}
          </PreserveSelection>
        </div>
      </ScrollToMessageTop>
      {message.id === LOAD_ERROR_MESSAGE_ID && <ReloadConversationButton />}
      {message.id === GONE_MESSAGE_ID && <NewChatButton />}
      {!isStreaming && !isMessageFromApp(message) && <MessageActionsMenu message={message} />}
    </article>
  )
}

const isMessageFromApp = ({ id, followupNotice }: ChatMessage) =>
  followupNotice === true ||
  [GONE_MESSAGE_ID, LOAD_ERROR_MESSAGE_ID, TOO_LONG_MESSAGE_ID].includes(id)

/**
 * Used for a streaming answer that this page isn't receiving, for example because the user has left
 * and returned. The displayed text then comes from the message itself.
 */
const EMPTY_ANSWER: LiveAnswer = {
  getText: () => '',
  getActivity: () => NO_STEPS,
  subscribe: () => () => {},
}
const NO_STEPS: readonly ActivityEntry[] = []

function StreamingAnswerContent({
  message,
  answer,
  avatarUrl,
}: AnswerProps & { answer: LiveAnswer }) {
  return (
    <>
      <AssistantWorkHeader avatarUrl={avatarUrl} isStreaming>
        <StreamingProgressSteps message={message} answer={answer} />
      </AssistantWorkHeader>
      <MessageErrorBoundary>
        <StreamingAnswerText message={message} answer={answer} />
      </MessageErrorBoundary>
    </>
  )
}

interface StreamingPartProps {
  message: ChatMessage
  answer: LiveAnswer
}

/** Subscribes to the streaming text, so that new text only re-renders this component. */
function StreamingAnswerText({ message, answer }: StreamingPartProps) {
  const streamedText = useSyncExternalStore(answer.subscribe, answer.getText)
  const text = message.content || streamedText
  return (
    text && (
      // The outer `PreserveSelection` doesn't re-render with new text, so the text needs its own.
      <PreserveSelection>
        <StreamingMessageBody content={text} />
      </PreserveSelection>
    )
  )
}

function StreamingProgressSteps({ message, answer }: StreamingPartProps) {
  const steps = useSyncExternalStore(answer.subscribe, answer.getActivity)
  const activity = useChatState((state) => state.activity)
  const { thinkStartedAt, followupProgressSegment } = message
  // If the user has sent follow-ups, `thinkStartedAt` is the time of the last one. Skip the steps
  // before it, because they are displayed with the follow-ups.
  const isStepSinceLastFollowup = ({ ts }: ActivityEntry) =>
    !followupProgressSegment || ts >= (thinkStartedAt ?? 0)
  return (
    <LiveWorkstream
      liveEntry={activity && isStepSinceLastFollowup(activity) ? activity : null}
      activityLog={steps.filter(isStepSinceLastFollowup)}
      startedAt={thinkStartedAt}
    />
  )
}

function FinishedAnswerContent({ message, avatarUrl }: AnswerProps) {
  const { activityLog = [], thinkStartedAt, thinkEndedAt, workEndedAt } = message
  return (
    <>
      <ReadingAloudBadge message={message} />
      <AssistantWorkHeader avatarUrl={avatarUrl} isStreaming={false}>
        <WorkedForSummary
          startedAt={thinkStartedAt}
          endedAt={workEndedAt ?? thinkEndedAt}
          activityLog={activityLog}
        />
      </AssistantWorkHeader>
      <MessageErrorBoundary>
        <DeepResearchReportCard message={message} />
        <MessageBody message={message} />
        <AnswerFiles message={message} />
      </MessageErrorBoundary>
    </>
  )
}
