import type { WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/lead-tracker-hero.png'

export const WELCOME: WelcomeContent = {
  tool: 'leads',
  picture,
  label: 'Lead Tracker',
  title: 'Never forget to call back',
  description:
    'Each lead has a stage, a value and a next step. The list shows who’s waiting for you today.',
  steps: [
    ['Add a lead', 'By hand, from your research or from a request.'],
    ['Plan the next step', 'A call, a visit or a quote, with a date.'],
    ['Move it along', 'Until it’s won, or lost for a reason you can learn from.'],
  ],
  examples: [
    'Add Milton Bakery as a lead worth $4,000',
    'Which leads have I not called this week?',
    'Write a follow-up for the Harbor Street quote',
  ],
}
