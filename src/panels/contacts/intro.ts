import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/contacts-hero.png'

export const HINT: HintContent = {
  tool: 'contact-manager',
  what: 'The people you do business with, and your notes about them. Staff accounts and your own profile are separate.',
  how: 'Search for a name, a company or a number. Open a contact to see what you’ve shared, or import a whole list. In the chat Quorvin can list, find, create and update contacts.',
  ask: '“Who at Milton Bakery decides about the gutters?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'contacts',
  picture,
  label: 'Contacts',
  title: 'Everyone you work with',
  description:
    'Customers, partners and suppliers with their numbers, notes and history. Quorvin looks here when you mention a name.',
  steps: [
    ['Add or import', 'One by one, from a file or from your mailbox.'],
    ['Keep notes', 'What they like, what you promised, who they know.'],
    ['Use them', 'Write, call, or ask Quorvin to prepare the message.'],
  ],
  note: 'Only you can see your personal contacts until you share them.',
}
