import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './dailytasks-hero.png'

export const HINT: HintContent = {
  tool: 'daily-tasks',
  what: 'Your personal to-do list for the day. Quorvin can see it, too, so it knows what you still have to do.',
  how: 'Type a task, choose a priority, and press Enter. Check it off when you’re done.',
  ask: '“Add a high-priority task: Call Dana about the roof.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'daily_tasks',
  picture,
  label: 'Daily Tasks',
  title: 'Plan your day',
  description: 'Add what you need to get done today. Your most important tasks are at the top.',
  steps: [
    ['Add a task', 'Type it above, or tell Quorvin in chat.'],
    ['Set priorities', 'Tasks are grouped by high, medium, or low priority.'],
    ['Check it off', 'Completed tasks stay on the list until you clear them.'],
  ],
}
