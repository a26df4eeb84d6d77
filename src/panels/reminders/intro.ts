/*
 * Fixed texts that introduce reminders: a short hint with an example request, and a longer welcome
 * with a picture and steps. Both name the tool `reminders`, the same id that the panel definition
 * uses.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './reminder-hero.png'

export const HINT: HintContent = {
  tool: 'reminders',
  what: 'One-time or recurring reminders for yourself.',
  how: 'Add a reminder and choose when and how you’ll receive it. Delivered reminders have their own tab.',
  ask: '“Remind me to send invoices every Friday at 4 PM.”',
}

/**
 * Each step is a pair of a title and its explanation, in that order.
 */
export const WELCOME: WelcomeContent = {
  tool: 'reminders',
  picture,
  label: 'Reminders',
  title: 'Let Quorvin remind you',
  description:
    'Tell Quorvin what and when, and it’ll remind you in chat, by email, or on your phone.',
  steps: [
    ['Write it down', 'Or tell Quorvin, “Remind me to call Dana on Friday.”'],
    ['Choose how', 'One-time or recurring, sent wherever you’ll see it.'],
    ['Be reminded', 'Then check it off or snooze it.'],
  ],
}
