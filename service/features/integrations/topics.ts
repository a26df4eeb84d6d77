import type { Topic } from '../../assistant/topics.ts'
import integrations from './integrations.ts'

export const topics: readonly Topic[] = [
  {
    called: 'services',
    // If several topics match a question, the earliest match wins. So this one starts with the
    // first word, to win over the services that the company offers.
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
