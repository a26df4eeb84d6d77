import type { useVoiceSample } from '../../kit/ui/index.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import type { AccountSettings, Specialty, ThemeDefaults } from '../../settings/index.ts'
import type { StartingModel } from './load.ts'
import type { ToolPlan } from './toolGoals.ts'

/** The user's choices, with defaults for everything that they haven't changed. */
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

/** Data and callbacks for the screens. */
export interface Setup {
  userName: string
  choices: Choices
  choose: (changes: Partial<Choices>) => void
  /** A save is pending. The choices are still visible, but can't be changed. */
  busy: boolean
  /** Undefined until it is known. Choices for the whole account have to wait for it. */
  isOwner: boolean | undefined
  personaName: string
  hasCustomPersona: boolean
  specialties: {
    options: readonly Specialty[]
    isLoading: boolean
    /** The specialties of a newly selected industry are still loading. */
    isLoadingNewIndustry: boolean
  }
  themeDefaults: ThemeDefaults | undefined
  /** Null if there are no tools to choose. */
  menu: ToolMenu | null
  templates: readonly { key: string; label: string; description: string }[]
  models: {
    list: readonly StartingModel[]
    defaultModelId: string
    notice: string
    isLoading: boolean
    problem: string | null
    reload: () => void
  }
  voice: ReturnType<typeof useVoiceSample>
  skipTools: () => void
  finish: (target: FinishTarget) => void
}

/** Where the user wants to begin. */
export type FinishTarget = 'dashboard' | 'chat' | 'calendar' | 'email'
