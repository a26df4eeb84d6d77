import { PanelWorkspace } from '../../kit/context/index.ts'
import { useLayer } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { SLOTS } from './slots.ts'
import { usePanelWidths } from './usePanelWidths.ts'

/** Code or a page from an answer, beside the conversation, which makes room for it. */
export function SplitView() {
  const { chat, layout } = useApp()
  const { content, threadId } = useStore(chat, (state) => ({
    content: state.splitView,
    threadId: state.threadId,
  }))
  const width = usePanelWidths((widths) => widths.width('code'))
  const View = SLOTS.splitView
  useLayer(Boolean(View && content), chat.closeSplitView)
  if (!View || !content) return null
  return (
    <PanelWorkspace panel="preview" isOpen className="qv-workspace-flow">
      <View
        content={content}
        threadId={threadId}
        width={width}
        onResizeStart={layout.startResize('code')}
        onResizeStep={(change) => layout.resizeBy('code', change)}
        onClose={chat.closeSplitView}
      />
    </PanelWorkspace>
  )
}
