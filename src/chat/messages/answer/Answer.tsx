import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import type { LiveAnswer } from '../../engine/contract.ts'
import { GONE, LOAD_ERROR, TOO_LONG } from '../../engine/localMessage.ts'
import type { ActivityEntry, ChatMessage } from '../../engine/records.ts'
import { useChat, useChatStore } from '../../useChat.tsx'
import { MessageActionsMenu } from '../actions/MessageActionsMenu.tsx'
import { MessageBody, StreamingMessageBody } from '../body/MessageBody.tsx'
import { MessageErrorBoundary } from './MessageErrorBoundary.tsx'
import { ScrollToMessageTop } from '../motion/ScrollToMessageTop.tsx'
import { AssistantWorkHeader } from '../work/AssistantWorkHeader.tsx'
import { LiveWorkstream } from '../work/LiveWorkstream.tsx'
import { WorkedForSummary } from '../work/WorkedForSummary.tsx'
import { AnswerFiles } from './AnswerFiles.tsx'
import { DeepResearchReportCard } from './DeepResearchReportCard.tsx'
import { KeptSelection } from './KeptSelection.tsx'
import { BeginAnew, LoadAgain } from './LoadAgain.tsx'
import { SpeakingBadge } from './SpeakingBadge.tsx'
import './answer.css'

interface AnswerProps {
  message: ChatMessage
  avatarUrl: string | null
}

/** An answer of the assistant, streaming or finished. */
export function Answer({ message, avatarUrl }: AnswerProps) {
  const chat = useChatStore()
  const persona = useSession(personaName)
  const isStreaming = message.isStreaming === true
  const isNotice = message.renderMode === 'system_notification_html'
  const face = isNotice ? null : avatarUrl
  return (
    <article
      aria-label={persona}
      className="qv-chat-answer"
      data-qv-chat-avatar={face ? 'true' : undefined}
    >
      <ScrollToMessageTop isStreaming={isStreaming}>
        <div className="qv-chat-bubble qv-shape-bubble" data-qv-chat-role="assistant">
          <KeptSelection>
            {isStreaming ? (
              <Growing
                message={message}
                answer={chat.answer(message.id) ?? ELSEWHERE}
                avatarUrl={face}
              />
            ) : (
              <Finished message={message} avatarUrl={face} />
            )}
          </KeptSelection>
        </div>
      </ScrollToMessageTop>
      {message.id === LOAD_ERROR && <LoadAgain />}
      {message.id === GONE && <BeginAnew />}
      {!isStreaming && !isByApp(message) && <MessageActionsMenu message={message} />}
    </article>
  )
}

const isByApp = ({ id, followupNotice }: ChatMessage) =>
  followupNotice === true || [GONE, LOAD_ERROR, TOO_LONG].includes(id)

/** Used if this page doesn't receive the answer itself. All that is known is in its message. */
const ELSEWHERE: LiveAnswer = {
  getText: () => '',
  getActivity: () => NO_STEPS,
  subscribe: () => () => {},
}
const NO_STEPS: readonly ActivityEntry[] = []

function Growing({ message, answer, avatarUrl }: AnswerProps & { answer: LiveAnswer }) {
  return (
    <>
      <AssistantWorkHeader avatarUrl={avatarUrl} isStreaming>
        <WorkSoFar message={message} answer={answer} />
      </AssistantWorkHeader>
      <MessageErrorBoundary>
        <TextSoFar message={message} answer={answer} />
      </MessageErrorBoundary>
    </>
  )
}

interface SoFarProps {
  message: ChatMessage
  answer: LiveAnswer
}

/** Subscribes to the streaming text, so that new text only re-renders this component. */
function TextSoFar({ message, answer }: SoFarProps) {
  const received = useSyncExternalStore(answer.subscribe, answer.getText)
  const text = message.content || received
  return (
    text && (
      <KeptSelection>
        <StreamingMessageBody content={text} />
      </KeptSelection>
    )
  )
}

function WorkSoFar({ message, answer }: SoFarProps) {
  const steps = useSyncExternalStore(answer.subscribe, answer.getActivity)
  const activity = useChat((state) => state.activity)
  const { thinkStartedAt, followupProgressSegment: isPart } = message
  // Steps before the last addition are displayed with the additions.
  const isOwn = ({ ts }: ActivityEntry) => !isPart || ts >= (thinkStartedAt ?? 0)
  return (
    <LiveWorkstream
      liveEntry={activity && isOwn(activity) ? activity : null}
      activityLog={steps.filter(isOwn)}
      startedAt={thinkStartedAt}
    />
  )
}

function Finished({ message, avatarUrl }: AnswerProps) {
  const { activityLog = [], thinkStartedAt, thinkEndedAt, workEndedAt } = message
  return (
    <>
      <SpeakingBadge message={message} />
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
