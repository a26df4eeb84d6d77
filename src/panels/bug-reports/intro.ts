import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'report-a-bug',
  what: 'What people in this account have reported, from “Report a Bug” in the tools menu or from the chat.',
  how: 'Open a report to read it, set its status and keep notes that only administrators see. To report something yourself, say what you did, what you expected and what happened instead.',
  ask: '“Something went wrong with my last upload. Help me report it.”',
}
