import type { ComponentType } from 'react'
import { DashboardScreen } from './screens/DashboardScreen.tsx'
import { FocusScreen } from './screens/FocusScreen.tsx'
import { LaunchScreen } from './screens/LaunchScreen.tsx'
import { LookScreen } from './screens/LookScreen.tsx'
import { ModelScreen } from './screens/ModelScreen.tsx'
import { PersonaScreen } from './screens/PersonaScreen.tsx'
import { GoalsScreen, ToolsScreen } from './screens/ToolScreens.tsx'
import { WelcomeScreen } from './screens/WelcomeScreen.tsx'
import type { Setup } from './setup.ts'

export interface SetupStep {
  /** Stored on devices and by the service. It must never change, even if the order does. */
  id: number
  label: string
  Screen: ComponentType<Setup>
  /** Name of the video that explains the step. */
  videoName: string
  /** Text of the button that leads to the next step. */
  button?: string
  /** Only for users who can arrange their tools. */
  isForTools?: true
  /** Returns whether the user can continue with the next step. */
  isReady?: (setup: Setup) => boolean
}

const isOwnerKnown = ({ isOwner }: Setup) => isOwner !== undefined

/** All steps in order. */
const STEPS = [
  {
    id: 0,
    label: 'Welcome',
    Screen: WelcomeScreen,
    videoName: 'welcome',
    button: 'Get started',
  },
  {
    id: 1,
    label: 'Persona',
    Screen: PersonaScreen,
    videoName: 'personas',
    isReady: isOwnerKnown,
  },
  {
    id: 2,
    label: 'Knowledge',
    Screen: FocusScreen,
    videoName: 'choose-knowledge-focus',
    isReady: (setup) => isOwnerKnown(setup) && !setup.specialties.isLoadingNewIndustry,
  },
  {
    id: 5,
    label: 'Your goals',
    Screen: GoalsScreen,
    videoName: 'how-can-qv-help-u',
    isForTools: true,
  },
  {
    id: 6,
    label: 'Your tools',
    Screen: ToolsScreen,
    videoName: 'how-can-qv-help-u',
    isForTools: true,
  },
  {
    id: 3,
    label: 'Your look',
    Screen: LookScreen,
    videoName: 'choose-a-look',
    isReady: isOwnerKnown,
  },
  {
    id: 4,
    label: 'Dashboard',
    Screen: DashboardScreen,
    videoName: 'dashboard',
    isReady: ({ choices }) => choices.template !== '',
  },
  {
    id: 7,
    label: 'Models',
    Screen: ModelScreen,
    videoName: 'models',
    isReady: ({ models, choices }) =>
      !models.isLoading && models.problem === null && choices.model !== '',
  },
  {
    id: 8,
    label: 'All set',
    Screen: LaunchScreen,
    videoName: 'launch-video',
    button: 'Launch Quorvin',
  },
] as const satisfies readonly SetupStep[]

export const getSteps = (hasTools: boolean): readonly SetupStep[] =>
  STEPS.filter((step: SetupStep) => hasTools || !step.isForTools)

/**
 * Returns the step at which the user continues. If they stopped at the tools, and these are no
 * longer offered, it is the step after them.
 */
export function getResumedStep(id: number, hasTools: boolean): SetupStep {
  const steps = getSteps(hasTools)
  const index = STEPS.findIndex((step) => step.id === id)
  return steps.find((step) => STEPS.findIndex(({ id: other }) => other === step.id) >= index)!
}
