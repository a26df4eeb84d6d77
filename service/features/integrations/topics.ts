import type { Topic } from '../../assistant/topics.ts'
import integrations from './integrations.ts'

export const topics: readonly Topic[] = [
  {
    called: 'services',
    // Include "which" in the pattern. If several topics match a question, the one whose match
    // begins first is used, and "Which services are connected?" isn't about the services that the
    // company sells.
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
