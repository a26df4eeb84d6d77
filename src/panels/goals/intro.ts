/*
 * Texts that introduce goals to the user: `GoalsList` shows the hint above the list on phones, and
 * the welcome content when the list has no items.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './goals-hero.png'

export const HINT: HintContent = {
  tool: 'goals',
  what: 'Set goals and track your progress with a number or a list of steps.',
  how: 'Create a goal, choose how to measure it, and add a reading or note when something changes.',
  ask: '“How close am I to my goal of 10 new customers?”',
}

/**
 * Each of the `steps` is a pair of a short title and its explanation. The button that creates a
 * goal isn't part of this content; `GoalsList` adds it.
 */
export const WELCOME: WelcomeContent = {
  tool: 'goals',
  picture,
  label: 'Goals',
  title: 'Set goals you can track',
  description:
    'Set a target and a date. Quorvin tracks your progress with you and lets you know if you fall behind.',
  steps: [
    ['Name it', 'Describe what you want to achieve in a few words.'],
    ['Measure it', 'Choose a number or a list of steps to track your progress.'],
    ['Check in', 'Add a reading from time to time, or have Quorvin ask you for one.'],
  ],
  examples: [
    'Win 10 new customers by June',
    'Respond to every quote request within a day',
    'Save $20,000 for a second van',
    'Train two people to lead a crew',
  ],
}
