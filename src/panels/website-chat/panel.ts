import { definePanel } from '../../kit/panels/index.ts'

const leaveQuestion = 'Discard unsaved Website Chat changes?'

export const websiteChats = definePanel({
  id: 'website_conversations',
  load: () => import('./list/WebsiteChatsPanel.tsx'),
  names: { assistant: 'website_chats', dashboard: 'websiteChats', address: 'openWebsiteChats' },
  leaveQuestion,
  props: (host) => ({
    onViewConversation: (conversationId: number) =>
      host.openRelated('website_conversation', { conversationId, backTo: 'list' }),
  }),
})

export const websiteChat = definePanel({
  id: 'website_conversation',
  load: () => import('./transcript/WebsiteChatTranscriptPanel.tsx'),
  defaultTarget: { conversationId: null, backTo: null },
  getSelectedIds: ({ conversationId }) => ({ conversation_id: conversationId }),
  leaveQuestion,
  props: (_host, { conversationId }) => ({ conversationId }),
})
