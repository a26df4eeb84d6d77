import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, object, text, textId, type Read } from '../../../lib/read.ts'

const readModel = object({
  id: textId,
  label: text,
  /** The company or series that the model belongs to, such as "Claude". */
  family: text,
  /** What the model is good for. The picker only displays groups that it has a heading for. */
  group: text,
  /** Color of the dot in front of the model's name. */
  dot: text,
  /** A short description, displayed when selecting reviewers. */
  model_subtitle: text,
  details: list(text),
})

export type ModelRecord = Read<typeof readModel>

export const readModelRoster = object({
  models: list(readModel),
  /** Whether the account can only use models that are approved for health information. */
  phi_mode: flag,
  phi_mode_message: text,
  confidential_mode: flag,
  confidential_mode_message: text,
})

export type ModelRoster = Read<typeof readModelRoster>

declare global {
  interface Window {
    /**
     * The request for the available models, shared by the whole page. The account settings reset it
     * when they change which models are allowed.
     */
    __qvModelsPromise?: Promise<ModelRoster> | null
  }
}

const request = createHttpClient({ fallbackMessage: 'The models could not be loaded.' })

export function loadModelRoster(): Promise<ModelRoster> {
  if (window.__qvModelsPromise) return window.__qvModelsPromise
  const loading = request('/api/models/available', { read: readModelRoster })
  window.__qvModelsPromise = loading
  loading.catch(() => {
    if (window.__qvModelsPromise === loading) window.__qvModelsPromise = null
  })
  return loading
}

export interface ModelGroup {
  heading: string
  models: readonly Pick<ModelRecord, 'id' | 'label' | 'dot'>[]
}

const HEADINGS = {
  speed: 'Good for Quick Questions',
  thinking: 'Quality Over Speed',
  premium: '✦ Premium Deep Reasoning',
}

/** Models to choose from until the service has returned the available ones. */
const FALLBACK_GROUPS: readonly ModelGroup[] = [
  {
    heading: HEADINGS.thinking,
    models: [
      { id: 'qv-2', label: 'Quorvin DS 4.0 Thinking', dot: '#f57f32' },
      { id: 'claude-sonnet-4-6-thinking', label: 'Sonnet 4.6 Thinking', dot: '#d97706' },
    ],
  },
  {
    heading: HEADINGS.speed,
    models: [
      { id: 'qv-1', label: 'Quorvin DS 4.0 Fast', dot: '#f57f32' },
      { id: 'gpt-5.6-luna', label: 'GPT-5.6 Luna', dot: '#10b981' },
    ],
  },
]

export function groupAiModels({ models }: Pick<ModelRoster, 'models'>): readonly ModelGroup[] {
  if (models.length === 0) return FALLBACK_GROUPS
  return Object.entries(HEADINGS)
    .map(([group, heading]) => ({
      heading,
      models: models.filter((model) => model.group === group),
    }))
    .filter((group) => group.models.length > 0)
}
