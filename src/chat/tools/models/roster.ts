import { createClient } from '../../../lib/http.ts'

export interface ModelRoster {
  models?: readonly ModelRecord[]
  default?: string
  /** The account may only use models that are fit for health information. */
  phi_mode?: boolean
  phi_mode_message?: string | null
  confidential_mode?: boolean
  confidential_mode_message?: string | null
}

export interface ModelRecord {
  id: string
  label: string
  /** Who makes it. */
  family: string
  /** What it is good for; the picker shows those that it has a heading for. */
  group: string
  /** A colour. */
  dot: string
  /** One line about it, for those who choose reviewers. */
  model_subtitle?: string
  details?: readonly string[]
}

declare global {
  interface Window {
    /** Shared by the whole page. The account's settings empty it when they change what is allowed. */
    __qvModelsPromise?: Promise<ModelRoster> | null
  }
}

const request = createClient({ fallback: 'The models could not be loaded.' })

export function loadModelRoster(): Promise<ModelRoster> {
  if (window.__qvModelsPromise) return window.__qvModelsPromise
  const loading = request<ModelRoster>('/api/models/available')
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

/** What can be chosen as long as the service hasn't said. */
const KNOWN_GROUPS: readonly ModelGroup[] = [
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

export function groupModels({ models = [] }: ModelRoster): readonly ModelGroup[] {
  if (models.length === 0) return KNOWN_GROUPS
  return Object.entries(HEADINGS)
    .map(([group, heading]) => ({
      heading,
      models: models.filter((model) => model.group === group),
    }))
    .filter((group) => group.models.length > 0)
}
