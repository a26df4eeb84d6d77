import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './reminder-hero.png'

export const HINT: HintContent = {
  tool: 'reminders',
  what: 'Messages to your future self, once or on repeat.',
  how: 'Add a reminder with its time and where it should reach you. Delivered reminders have their own list.',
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
    ['Choose how', 'Once or on repeat, wherever you’ll see it.'],
    ['Be reminded', 'Then check it off, or snooze it.'],
  ],
}
