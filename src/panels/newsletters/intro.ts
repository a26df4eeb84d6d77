import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './newsletters-hero.png'

export const HINT: HintContent = {
  tool: 'newsletters',
  what: 'Newsletters from the idea to the numbers, through the mailing service you connect.',
  how: 'Plan a series or a single issue, read and approve what Quorvin has written, and see how it was received.',
  ask: '“Write this month’s newsletter about getting gutters ready for winter.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'newsletters',
  picture,
  label: 'Newsletters',
  title: 'Stay in touch without the blank page',
  description:
    'Say what an issue should be about. Quorvin writes it, you approve it, and your mailing service sends it.',
  steps: [
    ['Connect your mailing service', 'Your audiences and templates come with it.'],
    ['Plan the issues', 'Choose topics, a schedule and who approves.'],
    ['Send and see', 'Read who opened it and what they clicked.'],
  ],
  examples: [
    'A monthly tip for homeowners',
    'News about our team and our work',
    'A reminder before the storm season',
  ],
}
