import type { WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/lead-tracker-hero.png'

export const WELCOME: WelcomeContent = {
  tool: 'leads',
  picture,
  label: 'Lead Tracker',
  title: 'Never miss a follow-up',
  description:
    'Each lead has a stage, a value, and a next step. The list shows who’s waiting to hear from you today.',
  steps: [
    ['Add a lead', 'By hand, from your research, or from a request.'],
    ['Plan the next step', 'A call, visit, or quote, with a date.'],
    ['Move it along', 'Until you win it, or learn why you didn’t.'],
  ],
  examples: [
    'Add Milton Bakery as a lead worth $4,000',
    'Which leads haven’t I called this week?',
    'Write a follow-up for the Harbor Street quote',
  ],
}
