import type { HintContent } from '../../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'my-company',
  what: 'The facts about your business that Quorvin answers from: services, prices, hours, people and policies.',
  how: 'Go through the tabs and fill in what customers ask about. What is missing here, Quorvin can’t tell them.',
  ask: '“What would you tell a customer about our warranty?”',
}
