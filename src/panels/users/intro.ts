import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'user-manager',
  what: 'Everyone who can sign in to this account, with what they may see and do.',
  how: 'Create accounts, change roles and decide about access here. In the chat Quorvin can tell you about the users that you may see, but it changes none of them.',
  ask: '“How many active staff users do we have?” or “Who is waiting for approval?”',
}
