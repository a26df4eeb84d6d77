import type { HintContent } from '../../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'my-company',
  what: 'What Quorvin knows about your business when it answers questions: services, prices, hours, people and policies.',
  how: 'Go through the tabs and fill in what customers ask about. If something is missing here, Quorvin can’t tell them about it.',
  ask: '“What would you tell a customer about our warranty?”',
}
