import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from '../../kit/ui/intro/heroes/contacts-hero.png'

export const HINT: HintContent = {
  tool: 'contact-manager',
  what: 'The people you do business with, plus your notes about them. Staff accounts and your own profile are kept separately.',
  how: 'Search by name, company, or phone number. Open a contact to see their details and your notes, or import a whole list. In chat, Quorvin can list, find, create, and update contacts.',
  ask: '“Who do I talk to about gutters at Milton Bakery?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'contacts',
  picture,
  label: 'Contacts',
  title: 'Everyone you work with',
  description:
    'Customers, partners, and suppliers, with their phone numbers, notes, and history. Quorvin looks here when you mention a name.',
  steps: [
    ['Add or import', 'One at a time, from a file, or from your mailbox.'],
    ['Keep notes', 'What they like, what you promised, and who they know.'],
    ['Use them', 'Write, call, or ask Quorvin to draft a message.'],
  ],
  note: 'Only you can see your personal contacts until you share them.',
}
