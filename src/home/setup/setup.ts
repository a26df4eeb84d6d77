import type { useVoiceSample } from '../../kit/ui/index.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import type { AccountSettings, Specialty, ThemeDefaults } from '../../settings/index.ts'
import type { StartingModel } from './load.ts'
import type { ToolPlan } from './toolGoals.ts'

/** What holds unless somebody chooses otherwise, and what was chosen. */
export interface Choices {
  persona: string
  industry: string
  specialty: string | null
  theme: string
  shape: AccountSettings['interface_shape']
  bars: { header: boolean; footer: boolean }
  plan: ToolPlan
  template: string
  model: string
  showsGuide: boolean
}

/** What the screens draw from. */
export interface Setup {
  userName: string
  choices: Choices
  choose: (changes: Partial<Choices>) => void
  /** What can’t be chosen now is shown all the same. */
  busy: boolean
  /** Undefined while nobody knows: choices for the whole account have to wait. */
  isOwner: boolean | undefined
  personaName: string
  hasCustomPersona: boolean
  specialties: {
    options: readonly Specialty[]
    isLoading: boolean
    /** The first one of a new industry is still on its way. */
    isUndecided: boolean
  }
  lists: ThemeDefaults | undefined
  /** Null while there are no tools to choose. */
  menu: ToolMenu | null
  templates: readonly { key: string; label: string; description: string }[]
  models: {
    list: readonly StartingModel[]
    usual: string
    notice: string
    isLoading: boolean
    problem: string | null
    reload: () => void
  }
  voice: ReturnType<typeof useVoiceSample>
  skipTools: () => void
  finish: (target: FinishTarget) => void
}

/** Where somebody wants to begin. */
export type FinishTarget = 'dashboard' | 'chat' | 'calendar' | 'email'
