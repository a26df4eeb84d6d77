import type { Topic } from '../../assistant/topics.ts'
import integrations from './integrations.ts'

export const topics: readonly Topic[] = [
  {
    called: 'services',
    // If several topics match a question, the one that matches at the earliest position is used.
    // Match from the first word, so that "which services are connected" isn't taken as a question
    // about the services that the company sells.
    pattern: /\b(?:which|what) (?:\w+ )?services (?:are|have we) connected\b|\bintegrations?\b/i,
    states: ['connected', 'finance', 'documents', 'communication'],
    panel: 'integrations',
    example: 'Which services are connected?',
    entries(world) {
      const { getAllServices, isConnected } = world.use(integrations)
      return getAllServices().map(({ key, name, category, description, ...service }) => ({
        id: key,
        title: name,
        is: [isConnected(key) ? 'connected' : 'not connected', category],
        needs: service.connection_error,
        facts: { Account: service.connected_account },
        text: description,
      }))
    },
  },
]
