/*
 * Static texts that introduce routines to the user: a brief hint and a longer welcome, both under
 * the tool key `routines`.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './routines-hero.png'

export const HINT: HintContent = {
  tool: 'routines',
  what: 'Tasks Quorvin runs for you, on a schedule or whenever you ask.',
  how: 'Describe the task in plain English, choose when it runs, and see what each run finds.',
  ask: '“Every Monday morning, list the quotes expiring this week.”',
}

/**
 * The list of routines shows this in place of an empty list, but only if no filter is set. Each
 * entry of `steps` is a pair of a short title and its explanation, in the order in which a user
 * goes through them.
 */
export const WELCOME: WelcomeContent = {
  tool: 'routines',
  picture,
  label: 'Routines',
  title: 'Work that runs itself',
  description:
    'A routine is a task Quorvin runs on its own: every morning, every Friday, or whenever you ask.',
  steps: [
    ['Describe it', 'Describe what you want done in plain English.'],
    ['Say when', 'Choose a schedule, or a phrase that starts it in chat.'],
    ['Read the results', 'Each run reports what it found and what it did.'],
  ],
  examples: [
    'Every Monday, list the quotes expiring this week',
    'Tell me when a competitor changes its prices',
    'Summarize new customer emails every evening',
  ],
  note: 'Run a routine manually first, then add a schedule once you like the results.',
}
