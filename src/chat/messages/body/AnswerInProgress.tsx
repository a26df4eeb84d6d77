import { memo, useEffect, useMemo, useState } from 'react'
import type { MarkdownParts } from '../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { useChatStore } from '../../useChat.tsx'
import { createCodeFollower, type CodeFollower } from './code/followCode.ts'
import { GrowingCodeCard } from './code/GrowingCodeCard.tsx'
import { MessageCodeBlock, MessageCodePre } from './code/MessageCodeBlock.tsx'
import { emailFormExportId } from './links/addresses.ts'
import { StreamingLink } from './links/MessageLink.tsx'
import { MessageImage } from './images/MessageImage.tsx'
import { GrowingText } from './text/GrowingText.tsx'
import { createGrowingSegments, type Segment } from './text/segments.ts'
import './stream.css'

/** An answer as far as it has come: its text in Markdown, and code that opens beside it. */
export default function AnswerInProgress({ content }: { content: string }) {
  const [read] = useState(createGrowingSegments)
  const segments = useMemo(() => read(content), [read, content])
  const chat = useChatStore()
  const [follower] = useState(() => createCodeFollower(chat))
  useEffect(() => void follower.follow(segments), [follower, segments])
  useEffect(() => follower.stop, [follower])
  return (
    <div className="qv-md qv-stream-body">
      {segments.map((segment) => (
        <Stretch key={segment.id} {...segment} follower={follower} />
      ))}
    </div>
  )
}

const Stretch = memo(function Stretch({
  follower,
  ...segment
}: Segment & { follower: CodeFollower }) {
  const { type, content: code } = segment
  if (type === 'text') return <GrowingText text={code} parts={PARTS} />
  const { language, isComplete } = segment
  if (isComplete)
    return <MessageCodeBlock code={code} language={language} openSplitView={follower.open} />
  return <GrowingCodeCard code={code} language={language} onOpen={follower.openGrowing} />
})

const PARTS: MarkdownParts = {
  Link: StreamingLink,
  Image: MessageImage,
  isBlock: (href) => emailFormExportId(href) !== null,
  /** Inside of a list, where nothing tells whether it is finished. */
  Code: (props) => <MessageCodePre {...props} mayGrow />,
}
