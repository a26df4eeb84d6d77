import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './dailytasks-hero.png'

export const HINT: HintContent = {
  tool: 'daily-tasks',
  what: 'Your own list for the day. Quorvin reads it too, so it knows what you still have to do.',
  how: 'Type a task, choose its priority and press Enter. Check it off when it’s done.',
  ask: '“Add a high priority task: call Dana about the roof.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'daily_tasks',
  picture,
  label: 'Daily Tasks',
  title: 'Know what to do today',
  description: 'Write down what has to happen today. What matters most is at the top.',
  steps: [
    ['Add a task', 'Type it above, or tell Quorvin in the chat.'],
    ['Say what matters', 'High, medium or low: each has its own group.'],
    ['Check it off', 'Completed tasks stay on the list until you clear them.'],
  ],
}
