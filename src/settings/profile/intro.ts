import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'my-profile',
  what: 'What Quorvin knows about you, and what it’s allowed to do for you.',
  how: 'Fill in what helps it help you. Connect your mailbox and calendar here, and choose what you want to hear about.',
  ask: '“What do you know about me, and where did you get it?”',
}
