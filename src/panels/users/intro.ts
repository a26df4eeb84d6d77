import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'user-manager',
  what: 'Everyone who can sign in to this account, and what they can see and do.',
  how: 'Create accounts, change roles, and manage access here. In chat, Quorvin can tell you about the users you can see, but it can’t make changes.',
  ask: '“How many active staff users do we have?” or “Who’s waiting for approval?”',
}
