import { useState } from 'react'
import { SplitViewPanel } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { useApp } from '../state/useApp.ts'
import { SlidePanel } from './SlidePanel.tsx'

/** Code or a page from an answer, beside the conversation, which makes room for it. */
export function SplitView() {
  const { chat } = useApp()
  const { content, threadId } = useStore(chat, (state) => ({
    content: state.splitView,
    threadId: state.threadId,
  }))
  // It keeps what it shows until it has slid away.
  const [shown, setShown] = useState(content)
  if (content && content !== shown) setShown(content)

  return (
    <SlidePanel
      panel="preview"
      surface="panel"
      isOpen={content !== null}
      onEscape={chat.closeSplitView}
      widthKey="code"
    >
      {shown && (
        <SplitViewPanel content={shown} threadId={threadId} onClose={chat.closeSplitView} />
      )}
    </SlidePanel>
  )
}
