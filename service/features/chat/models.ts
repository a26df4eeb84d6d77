/*
 * Serves a fixed list of models and keeps the user's preferred one on the session's user.
 * Confidential mode is read anew for each listing, so a change in the account settings takes
 * effect with the next request. Other features can turn a model id into its label through the
 * returned `getModelLabel`.
 */
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import accountSettings from '../settings/account.ts'

const MODELS = [
  { id: 'quick', label: 'Quick', family: 'Quorvin', group: 'speed', dot: '#4ade80' },
  { id: 'balanced', label: 'Balanced', family: 'Quorvin', group: 'thinking', dot: '#f57f32' },
  {
    id: 'thorough',
    label: 'Thorough',
    family: 'Quorvin',
    group: 'thinking',
    dot: '#60a5fa',
    model_subtitle: 'Reads every clause twice',
    details: ['Good with long contracts.', 'Takes about a minute.'],
  },
  {
    id: 'deep',
    label: 'Deep',
    family: 'Quorvin',
    group: 'premium',
    dot: '#c084fc',
    model_subtitle: 'Knows building law',
    details: ['Names its sources.'],
  },
]

/** Endpoints for the AI models that users can choose from, and for their preferred model. */
export default function models(world: World) {
  const currentSession = world.use(session)
  world.on('GET /api/models/available', () => {
    const confidential_mode = world.use(accountSettings).isConfidential()
    // Confidential mode removes only the quick model, so the default is in the list either way.
    return {
      models: MODELS.filter(({ id }) => !confidential_mode || id !== 'quick'),
      default: 'balanced',
      confidential_mode,
    }
  })
  world.on('GET /api/user/model-preference', () => ({ model: currentSession.user.preferred_model }))
  world.on('POST /api/user/preference', ({ json }) => {
    const { field, value } = json<{ field?: string; value?: string }>()
    // Other fields and empty values are ignored without an error.
    if (field === 'preferred_model' && value) currentSession.user = { preferred_model: value }
  })
  // An id that isn't in the list serves as its own label.
  return { getModelLabel: (id: string) => MODELS.find((model) => model.id === id)?.label ?? id }
}
