import type { useVoiceSamplePlayer } from '../../kit/ui/index.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import type { AccountSettings, Specialty, ThemeDefaults } from '../../settings/index.ts'
import type { StartingModel } from './load.ts'
import type { ToolPlan } from './toolGoals.ts'

/**
 * The user's choices in the setup. Choices that the user hasn't made have their saved or default
 * value.
 */
export interface Choices {
  persona: string
  industry: string
  specialty: string | null
  theme: string
  shape: AccountSettings['interface_shape']
  bars: { header: boolean; footer: boolean }
  toolPlan: ToolPlan
  template: string
  model: string
  showsGuide: boolean
}

/** Props of the setup's screens. */
export interface SetupScreenProps {
  userName: string
  choices: Choices
  choose: (changes: Partial<Choices>) => void
  /** True while a save is pending. The choices are still visible, but can't be changed. */
  busy: boolean
  /**
   * Whether the user owns the account. Undefined until the account has loaded. Until then, the
   * setup can't save settings of the account.
   */
  isOwner: boolean | undefined
  personaName: string
  hasCustomPersona: boolean
  specialties: {
    options: readonly Specialty[]
    isLoading: boolean
    /** True while the specialties of a newly selected industry are loading. */
    isLoadingNewIndustry: boolean
  }
  themeDefaults: ThemeDefaults | undefined
  /** Menu with the tools that the user can choose. Null if there are none. */
  editableToolMenu: ToolMenu | null
  templates: readonly { key: string; label: string; description: string }[]
  models: {
    list: readonly StartingModel[]
    defaultModelId: string
    notice: string
    isLoading: boolean
    problem: string | null
    reload: () => void
  }
  voicePlayer: ReturnType<typeof useVoiceSamplePlayer>
  skipTools: () => void
  finish: (target: FinishTarget) => void
}

/** What the app opens after the setup. */
export type FinishTarget = 'dashboard' | 'chat' | 'calendar' | 'email'
