import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './servicerequests-hero.png'

export const HINT: HintContent = {
  tool: 'service-requests',
  what: 'What your customers have asked for, from calls, emails, messages and your website.',
  how: 'Open a request to see its history, answer it or close it.',
  ask: '“Which requests have waited for more than a day?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'service',
  picture,
  label: 'Service Requests',
  title: 'Every request in one place',
  description:
    'Calls, emails, messages and website chats from your customers arrive here, each with what they need and what was promised.',
}
