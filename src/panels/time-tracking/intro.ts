import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './timetracker-hero.png'

export const HINT: HintContent = {
  tool: 'time-tracking',
  what: 'Hours by person, project and type of work.',
  how: 'Start the timer when you begin and stop it when you’re done, or add the hours later.',
  ask: '“How many hours went into the Harbor Street job so far?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'time',
  picture,
  label: 'Time Tracker',
  title: 'See where the hours go',
  description: 'Start a timer or enter hours afterward, by person, project and type of work.',
  steps: [
    ['Start the timer', 'When you begin, with one click.'],
    ['Stop it', 'And add a word about what it was for.'],
    ['Look at the week', 'Compare the hours with what you had planned.'],
  ],
  note: 'A timer keeps running when you close this panel.',
}
