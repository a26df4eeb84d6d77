import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/plans-hero.png'

export const HINT: HintContent = {
  tool: 'plans',
  what: 'A place for plans of any size, with steps, notes, dates, and a log of your progress.',
  how: 'Create a plan, or describe one and let Quorvin draft it. Open an entry to add details or check it off.',
  ask: '“Draft a plan for opening a second location this fall.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'plans',
  picture,
  label: 'Plans',
  title: 'Turn ideas into next steps',
  description:
    'A plan holds everything you need to get something done: steps, notes, dates, and a log of your progress.',
  steps: [
    [
      'Start with a sentence',
      'Say what you want to get done, and Quorvin can write a first draft.',
    ],
    ['Put it in order', 'Group your steps, and add dates where you need them.'],
    ['Track progress', 'Check off steps and note what you learn.'],
  ],
  examples: [
    'Open a second location',
    'Get the shop ready for winter',
    'Create a training plan for new hires',
    'Plan meals for a busy week',
    'Renovate the office over the summer',
  ],
}
