import { memo, useEffect, useMemo, useState } from 'react'
import type { MarkdownParts } from '../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { useChatStore } from '../../useChatState.tsx'
import { createSplitViewCodeUpdater, type CodeFollower } from './code/followCode.ts'
import { StreamingCodeCard } from './code/StreamingCodeCard.tsx'
import { MessageCodeBlock, MessageCodePre } from './code/MessageCodeBlock.tsx'
import { emailFormExportId } from './links/addresses.ts'
import { LinkWithoutFilePreview } from './links/MessageLink.tsx'
import { MessageImage } from './images/MessageImage.tsx'
import { stripFindingsJson } from './text/cards.ts'
import { getMarkdownLinkDefinitions } from './text/definitions.ts'
import { StreamingMarkdown } from './text/StreamingMarkdown.tsx'
import { createIncrementalAnswerParser, type Segment } from './text/segments.ts'
import './stream.css'

/** A streaming answer: Markdown text, and code that opens next to the conversation. */
export default function AnswerInProgress({ content }: { content: string }) {
  const [readSegments] = useState(createIncrementalAnswerParser)
  const segments = useMemo(() => readSegments(stripFindingsJson(content)), [readSegments, content])
  const { follower, isBack } = useStreamingCodeInSplitView(content)
  useEffect(() => void follower.follow(segments), [follower, segments])
  return (
    <div className="qv-md qv-stream-body" data-back={isBack || undefined}>
      {segments.map((segment, index) => (
        <SegmentView
          key={segment.id}
          {...segment}
          definitions={getLinkDefinitionsAbove(segments, index)}
          follower={follower}
          isBack={isBack}
        />
      ))}
    </div>
  )
}

/**
 * Returns the Markdown link definitions, such as `[1]: https://…`, above a segment. Links can use
 * them even if a code block is in between.
 */
const getLinkDefinitionsAbove = (segments: readonly Segment[], index: number) =>
  segments
    .slice(0, index)
    .map(({ type, content }) => (type === 'text' ? getMarkdownLinkDefinitions(content) : ''))
    .join('')

/**
 * The answer that was rendered last, with the `CodeFollower` that displays its code in the split
 * view. If a streaming answer is unmounted because the user scrolls it out of view, it continues
 * with the same `CodeFollower` when it is mounted again.
 */
let lastRendered: { content: string; follower: CodeFollower } | null = null

function useStreamingCodeInSplitView(content: string) {
  const chat = useChatStore()
  const [start] = useState(() =>
    lastRendered && content.startsWith(lastRendered.content)
      ? { follower: lastRendered.follower, isBack: true }
      : { follower: createSplitViewCodeUpdater(chat), isBack: false },
  )
  const { follower } = start
  useEffect(() => {
    lastRendered = { content, follower }
  }, [content, follower])
  useEffect(
    () => () => {
      const answer = chat.getState().messages.findLast(({ role }) => role === 'assistant')
      if (answer?.isStreaming) follower.pause()
      else follower.stop()
    },
    [chat, follower],
  )
  return start
}

type SegmentViewProps = Segment & { definitions: string; follower: CodeFollower; isBack: boolean }

const SegmentView = memo(function SegmentView({
  definitions,
  follower,
  isBack,
  ...segment
}: SegmentViewProps) {
  const { type, content: code } = segment
  if (type === 'text')
    return (
      <StreamingMarkdown
        text={code}
        definitions={definitions}
        parts={PARTS}
        wasDisplayed={isBack}
      />
    )
  const { language, isComplete } = segment
  if (isComplete)
    return <MessageCodeBlock code={code} language={language} openSplitView={follower.open} />
  return <StreamingCodeCard code={code} language={language} onOpen={follower.openStreamingCode} />
})

const PARTS: MarkdownParts = {
  Link: LinkWithoutFilePreview,
  Image: MessageImage,
  isBlock: (href) => emailFormExportId(href) !== null,
  /** The answer is still streaming, so a code block inside a Markdown list may still grow. */
  Code: (props) => <MessageCodePre {...props} mayGrow />,
}
