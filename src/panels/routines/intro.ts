import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './routines-hero.png'

export const HINT: HintContent = {
  tool: 'routines',
  what: 'Tasks Quorvin does on its own, on a schedule or when something happens.',
  how: 'Describe the task in plain words, choose when it runs, and read what each run has found.',
  ask: '“Every Monday morning, list the quotes that expire this week.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'routines',
  picture,
  label: 'Routines',
  title: 'Work that does itself',
  description:
    'A routine is a task Quorvin does on its own, every morning, every Friday or whenever something happens.',
  steps: [
    ['Describe it', 'Describe in plain words what you want done.'],
    ['Say when', 'Choose a schedule, or what it should wait for.'],
    ['Read the results', 'Each run reports what it found and what it did.'],
  ],
  examples: [
    'Every Monday, list the quotes that expire this week',
    'Tell me when a competitor changes its prices',
    'Each evening, sum up the new customer emails',
  ],
  note: 'Run a routine by hand first, and add a schedule once you like the results.',
}
