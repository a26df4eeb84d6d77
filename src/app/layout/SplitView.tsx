import { useState } from 'react'
import { SplitViewPanel } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { useApp } from '../state/useApp.ts'
import { SlidePanel } from './SlidePanel.tsx'

/** Shows code or a page from an answer beside the conversation. */
export function SplitView() {
  const { chat } = useApp()
  const { content, threadId } = useStore(chat, (state) => ({
    content: state.splitView,
    threadId: state.threadId,
  }))
  // Keep the last content after closing, because it is still visible while the panel slides out.
  const [lastContent, setLastContent] = useState(content)
  if (content && content !== lastContent) setLastContent(content)

  return (
    <SlidePanel
      panel="preview"
      surface="panel"
      isOpen={content !== null}
      onEscape={chat.closeSplitView}
      widthKey="code"
    >
      {lastContent && (
        <SplitViewPanel content={lastContent} threadId={threadId} onClose={chat.closeSplitView} />
      )}
    </SlidePanel>
  )
}
