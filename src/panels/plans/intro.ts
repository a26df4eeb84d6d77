import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/plans-hero.png'

export const HINT: HintContent = {
  tool: 'plans',
  what: 'A place for plans of any size: steps, notes, dates and a log of what has happened.',
  how: 'Create a plan, or describe one and let Quorvin draft it. Open an entry to add details or to check it off.',
  ask: '“Draft a plan for opening a second location this fall.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'plans',
  picture,
  label: 'Plans',
  title: 'Turn an intention into next steps',
  description:
    'A plan holds everything you need to get something done: steps, notes, dates and what you log along the way.',
  steps: [
    ['Start with a sentence', 'Say what you want to get done; Quorvin can draft the rest.'],
    ['Put it in order', 'Group the steps, and add dates where you need them.'],
    ['Log what happens', 'Check steps off and write down what you learn.'],
  ],
  examples: [
    'Open a second location',
    'Get the shop ready for winter',
    'A training plan for new hires',
    'Meals for a busy week',
    'Renovate the office over the summer',
  ],
}
