import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './servicerequests-hero.png'

export const HINT: HintContent = {
  tool: 'service-requests',
  what: 'Customer requests from calls, emails, messages, and your website.',
  how: 'Open a request to see its history, reply, or close it.',
  ask: '“Which requests have been waiting for more than a day?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'service',
  picture,
  label: 'Service Requests',
  title: 'Every request in one place',
  description:
    'Customer calls, emails, messages, and website chats appear here, along with what each customer needs and was promised.',
}
