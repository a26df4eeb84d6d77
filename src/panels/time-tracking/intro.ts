import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './timetracker-hero.png'

export const HINT: HintContent = {
  tool: 'time-tracking',
  what: 'Track hours by person, project, and type of work.',
  how: 'Start a timer when you begin and stop it when you’re done, or add your hours later.',
  ask: '“How many hours have we spent on the Harbor Street job so far?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'time',
  picture,
  label: 'Time Tracker',
  title: 'See where the hours go',
  description:
    'Start a timer or enter your hours later. Track them by person, project, and type of work.',
  steps: [
    ['Start the timer', 'One click when you start work.'],
    ['Stop it', 'Then add a note about what you did.'],
    ['Review your week', 'Compare your hours with what you planned.'],
  ],
  note: 'The timer keeps running even if you close this panel.',
}
