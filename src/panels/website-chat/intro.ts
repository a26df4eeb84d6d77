/*
 * Supplies the help text for the website chats: what they show, how to use them and what to ask.
 */
import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'website-chats',
  what: 'What visitors asked on your website and how Quorvin answered.',
  how: 'Read conversations and see which questions keep coming up. Use “Embed Code” to add the chat to your website.',
  ask: '“What did visitors ask about most this week?”',
}
