import { definePanel } from '../../kit/panels/index.ts'
import { announce } from '../../lib/events.ts'

const id = 'document_review_library'

export const documentReviewLibrary = definePanel({
  id,
  widthKey: 'document_review_library_list',
  leaveQuestion: 'Discard unsaved Document Review changes?',
  load: () => import('./DocumentReviewLibrary.tsx'),
  names: { assistant: 'document_review_library' },
  reads: ({ threadId }) => ({ threadId }),
  props: (host, _on, { threadId }) => ({
    threadId,
    onNew() {
      if (host.close(id)) announce('quorvin:dashboard-file-action', { mode: 'full_review' })
    },
    onCompare: () =>
      host.open('routine_edit', { subagentId: null, initialMode: 'compare', backTo: 'list' }),
    onThread(conversation: number) {
      if (host.close(id)) host.openConversation(conversation)
    },
    setPendingInput: host.ask,
    onDetailChange: (isDetail: boolean) =>
      host.note(id, { widthKey: isDetail ? `${id}_detail` : `${id}_list` }),
  }),
})
