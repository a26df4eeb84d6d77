import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './goals-hero.png'

export const HINT: HintContent = {
  tool: 'goals',
  what: 'What you want to achieve, with a number or steps that show how far along you are.',
  how: 'Create a goal, choose how to measure it, and add a reading or a note when something has changed.',
  ask: '“How am I doing with my goal of ten new customers?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'goals',
  picture,
  label: 'Goals',
  title: 'Decide where this is going',
  description:
    'A goal has a number and a date. Quorvin keeps track with you and tells you when you fall behind.',
  steps: [
    ['Name it', 'Say in a few words what will be different.'],
    ['Measure it', 'Choose a number or the steps that show how far along you are.'],
    ['Check in', 'Add a reading now and then, or let Quorvin ask you for one.'],
  ],
  examples: [
    'Win ten new customers by June',
    'Answer every quote request within a day',
    'Save $20,000 for a second van',
    'Train two people to lead a crew',
  ],
}
