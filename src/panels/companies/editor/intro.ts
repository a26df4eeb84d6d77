/*
 * Holds the hint that the company editor shows above the tab content when it is opened with the id
 * `my`.
 */
import type { HintContent } from '../../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'my-company',
  what: 'The business details Quorvin uses to answer questions: services, prices, hours, people, and policies.',
  how: 'Go through the tabs and fill in the details customers ask about. If something’s missing here, Quorvin can’t tell them about it.',
  ask: '“What would you tell a customer about our warranty?”',
}
