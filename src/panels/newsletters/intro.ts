/*
 * Holds the introductory texts of the newsletters panel as plain data. The desk passes `HINT` to
 * its tool hint, and `WELCOME` to the welcome that it shows to accounts without any newsletters
 * yet.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './newsletters-hero.png'

export const HINT: HintContent = {
  tool: 'newsletters',
  what: 'Create, send, and track newsletters through your connected email service.',
  how: 'Plan a single issue or a whole series, review and approve what Quorvin writes, and see how it performed.',
  ask: '“Write this month’s newsletter about getting gutters ready for winter.”',
}

/**
 * A step is a pair of heading and explanation, in the order in which the user goes through them.
 */
export const WELCOME: WelcomeContent = {
  tool: 'newsletters',
  picture,
  label: 'Newsletters',
  title: 'Stay in touch with your customers',
  description:
    'Tell Quorvin what the issue is about. It writes a draft, you approve it, and your email service sends it.',
  steps: [
    ['Connect your email service', 'Use your existing audiences and templates.'],
    ['Plan your issues', 'Set your topics, schedule, and approvals.'],
    ['Send and track', 'See who opened it and what they clicked.'],
  ],
  examples: [
    'A monthly tip for homeowners',
    'Team news and recent projects',
    'A reminder before storm season',
  ],
}
