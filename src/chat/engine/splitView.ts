import type { ChatStore } from './contract.ts'
import type { Conversation } from './conversation.ts'
import type { SplitViewContent } from './records.ts'

/** Creates the functions that display content next to the messages. */
export const createSplitViewActions = ({
  setState,
}: Conversation): Pick<ChatStore, 'openSplitView' | 'closeSplitView'> => ({
  openSplitView: (content) =>
    setState(({ splitView }) => ({
      splitView: isSameSplitViewContent(splitView, content) ? splitView : content,
    })),
  closeSplitView: () => setState({ splitView: null }),
})

/**
 * Whether two contents of the split view are the same. Opening the same content again then doesn't
 * cause a re-render.
 */
const isSameSplitViewContent = (a: SplitViewContent | null, b: SplitViewContent) =>
  a?.type === b.type && a.content === b.content && a.language === b.language && a.title === b.title
