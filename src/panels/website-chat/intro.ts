import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'website-chats',
  what: 'What visitors have asked on your website, and what Quorvin answered.',
  how: 'Read a conversation, note who will call back, and see which questions keep coming up. “Embed Code” puts the chat on your own pages.',
  ask: '“What did visitors ask most this week?”',
}
