import type { ComponentType } from 'react'
import { STEP, type StepId } from './progress.ts'
import { SetupDashboardScreen } from './screens/SetupDashboardScreen.tsx'
import { SetupSpecialtyScreen } from './screens/SetupSpecialtyScreen.tsx'
import { SetupCompleteScreen } from './screens/SetupCompleteScreen.tsx'
import { SetupThemeScreen } from './screens/SetupThemeScreen.tsx'
import { ModelChoiceScreen } from './screens/ModelChoiceScreen.tsx'
import { PersonaScreen } from './screens/PersonaScreen.tsx'
import { GoalsScreen, ToolSelectionScreen } from './screens/ToolScreens.tsx'
import { WelcomeScreen } from './screens/WelcomeScreen.tsx'
import type { SetupScreenProps } from './setup.ts'

export interface SetupStep {
  id: StepId
  label: string
  Screen: ComponentType<SetupScreenProps>
  /** Name of the video that explains the step. */
  videoName: string
  /** Text of the button that leads to the next step. */
  button?: string
  /** The step is only shown to users who can customize their tool menu. */
  isForTools?: true
  /** Returns whether the user can continue with the next step. */
  isReady?: (setup: SetupScreenProps) => boolean
}

/** Settings of the account can only be saved once it's known whether the user owns it. */
const isOwnerStatusKnown = ({ isOwner }: SetupScreenProps) => isOwner !== undefined

/** All steps in the order in which they are shown. */
const STEPS = [
  {
    id: STEP.welcome,
    label: 'Welcome',
    Screen: WelcomeScreen,
    videoName: 'welcome',
    button: 'Get started',
  },
  {
    id: STEP.persona,
    label: 'Persona',
    Screen: PersonaScreen,
    videoName: 'personas',
    isReady: isOwnerStatusKnown,
  },
  {
    id: STEP.knowledge,
    label: 'Knowledge',
    Screen: SetupSpecialtyScreen,
    videoName: 'choose-knowledge-focus',
    isReady: (setup) => isOwnerStatusKnown(setup) && !setup.specialties.isLoadingNewIndustry,
  },
  {
    id: STEP.goals,
    label: 'Your goals',
    Screen: GoalsScreen,
    videoName: 'how-can-qv-help-u',
    isForTools: true,
  },
  {
    id: STEP.tools,
    label: 'Your tools',
    Screen: ToolSelectionScreen,
    videoName: 'how-can-qv-help-u',
    isForTools: true,
  },
  {
    id: STEP.look,
    label: 'Your look',
    Screen: SetupThemeScreen,
    videoName: 'choose-a-look',
    isReady: isOwnerStatusKnown,
  },
  {
    id: STEP.dashboard,
    label: 'Dashboard',
    Screen: SetupDashboardScreen,
    videoName: 'dashboard',
    isReady: ({ choices }) => choices.template !== '',
  },
  {
    id: STEP.models,
    label: 'Models',
    Screen: ModelChoiceScreen,
    videoName: 'models',
    isReady: ({ models, choices }) =>
      !models.isLoading && models.problem === null && choices.model !== '',
  },
  {
    id: STEP.finish,
    label: 'All set',
    Screen: SetupCompleteScreen,
    videoName: 'launch-video',
    button: 'Launch Quorvin',
  },
] as const satisfies readonly SetupStep[]

const isStepOffered = (step: SetupStep, hasTools: boolean) => hasTools || !step.isForTools

export const getSetupSteps = (hasTools: boolean): readonly SetupStep[] =>
  STEPS.filter((step) => isStepOffered(step, hasTools))

/**
 * Returns the step at which the user continues. If the saved step is about tools and these steps
 * are no longer offered, this is the first step after them. An unknown step restarts the setup.
 */
export function getSetupStepToResume(savedStepId: number, hasTools: boolean): SetupStep {
  const savedIndex = STEPS.findIndex((step) => step.id === savedStepId)
  const remainingSteps = savedIndex === -1 ? STEPS : STEPS.slice(savedIndex)
  // There is always one, because the last step isn't about tools.
  return remainingSteps.find((step) => isStepOffered(step, hasTools))!
}
