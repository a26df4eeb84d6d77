import { definePanel } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'

const id = 'document_review_library'

export const documentReviewLibrary = definePanel({
  id,
  widthKey: 'document_review_library_list',
  leaveQuestion: 'Discard unsaved Document Review changes?',
  load: () => import('./DocumentReviewLibrary.tsx'),
  names: { assistant: 'document_review_library' },
  selectAppFacts: ({ threadId }) => ({ threadId }),
  props: (host, _target, { threadId }) => ({
    threadId,
    /** A full review starts in the chat, which asks for the document. */
    onNew() {
      if (host.close(id)) emitAppEvent('quorvin:dashboard-file-action', { mode: 'full_review' })
    },
    /** A comparison is a run of a routine, so this opens the form for a new one. */
    onCompare: () =>
      host.open('routine_edit', { subagentId: null, initialMode: 'compare', backTo: 'list' }),
    onThread(conversation: number) {
      if (host.close(id)) host.openConversation(conversation)
    },
    setPendingInput: host.closeAndPrefill,
    onDetailChange: (showsSingleItem: boolean) =>
      host.updatePanelNotes(id, { widthKey: showsSingleItem ? `${id}_detail` : `${id}_list` }),
  }),
})
