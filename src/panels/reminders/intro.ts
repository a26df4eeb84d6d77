import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './reminder-hero.png'

export const HINT: HintContent = {
  tool: 'reminders',
  what: 'Messages to your later self, once or again and again.',
  how: 'Add a reminder with its time and where it should reach you. Those that were delivered have a list of their own.',
  ask: '“Remind me every Friday at four to send the invoices.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'reminders',
  picture,
  label: 'Reminders',
  title: 'Let someone else remember',
  description: 'Say what and when. Quorvin reminds you in the chat, by email or on your phone.',
  steps: [
    ['Write it down', 'Or tell Quorvin: “Remind me on Friday to call Dana.”'],
    ['Choose how', 'Once or again and again, where you will see it.'],
    ['Be reminded', 'Then check it off, or have it come back later.'],
  ],
}
