import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { getSession } from '../../lib/session.ts'
import { createSetupExits } from './createSetupExits.ts'
import { getOnboardingStepStorageKey, STEP, type StepId } from './progress.ts'
import { saveSetupStep } from './save.ts'
import type { Choices, SetupScreenProps } from './setup.ts'
import { canChooseTools } from './toolGoals.ts'
import { useSetupChoices } from './useSetupChoices.ts'
import { useSetupData } from './useSetupData.ts'
import { useOnboardingProgress } from './useOnboardingProgress.ts'
import { useSetupStep } from './useSetupStep.ts'
import { useVoicePreview } from './useVoicePreview.ts'

type StepEvent = 'visit' | 'advance' | 'skip_tools'

/**
 * State of the setup: its current step, the user's choices, and the actions of its buttons.
 * "Continue" saves the choices of the current step. The service is also told which step the user
 * has reached, so that the setup can continue on another device.
 */
export function useSetupWizard(
  host: PanelHost,
  onClose: () => void,
  onLeaveStep: (direction: 1 | -1) => void,
) {
  const [user] = useState(() => getSession().user)
  const storageKey = getOnboardingStepStorageKey(user?.id)
  const data = useSetupData()
  const { isLoading, toolMenu, startingModels } = data
  const account = data.account.data
  const { choices, change, editableToolMenu, models, specialties, templates } = useSetupChoices(
    data,
    storageKey,
  )
  const { step, steps, stepIndex, hasChangedStep, openStep, storeResumedStep } = useSetupStep(
    storageKey,
    data.savedStep.data,
    editableToolMenu !== null,
  )
  const progress = useOnboardingProgress()
  const action = useActionRunner()
  const { voicePlayer, voiceError, stopVoiceButKeepError } = useVoicePreview()
  const exits = createSetupExits({
    host,
    storageKey,
    currentStep: step.id,
    isLoading,
    showsGuide: choices.showsGuide,
    action,
    progress,
    onClose,
  })

  // Wait for the data, because it determines the first step.
  useRunOnceWhen(!isLoading, () => {
    storeResumedStep()
    void progress.queueEvent({ event: 'visit', step: step.id })
  })

  /**
   * Tells the service which step opens next: as "advance" if the user has completed the current
   * step, as "skip_tools" if the user keeps the current tools, or else as "visit."
   */
  function reportNextStep(nextStepId: StepId, event: StepEvent) {
    void progress.queueEvent(
      event === 'visit'
        ? { event, step: nextStepId }
        : { event, step: step.id, next_step: nextStepId },
    )
  }

  function goToStep(nextStepId: StepId, event: StepEvent) {
    if (nextStepId === step.id) return
    reportNextStep(nextStepId, event)
    voicePlayer.stop()
    action.clearError()
    const isForward = steps.findIndex(({ id }) => id === nextStepId) > stepIndex
    onLeaveStep(isForward ? 1 : -1)
    openStep(nextStepId)
  }

  function saveAndContinue() {
    const nextStep = steps[stepIndex + 1]
    if (!nextStep) {
      exits.finish('dashboard')
      return
    }
    void action.run('next', async () => {
      // Keep a voice error visible during the save. `goToStep` hides it afterwards.
      stopVoiceButKeepError()
      await saveSetupStep(step.id, choices, {
        host,
        account,
        onToolMenuSaved: (savedMenu) => toolMenu.setData(() => savedMenu),
        onModelsReloaded: (latestModels) => startingModels.setData(() => latestModels),
      })
      goToStep(nextStep.id, 'advance')
    })
  }

  function reloadTools() {
    void action.run('tools', async () => {
      if (!(await toolMenu.reload())) throw new Error('Tool choices could not be reloaded.')
      if (!canChooseTools(await toolMenu.waitForData())) goToStep(STEP.look, 'visit')
    })
  }

  const screenProps: SetupScreenProps = {
    userName: user?.name?.trim().split(' ')[0] ?? '',
    isOwner: account?.isOwner,
    personaName: account?.personaName ?? 'Quorvin',
    hasCustomPersona: account?.hasCustomPersona ?? false,
    themeDefaults: account?.themeDefaults,
    editableToolMenu,
    models,
    specialties,
    templates,
    voicePlayer,
    choices,
    choose(changes: Partial<Choices>) {
      // Ignore changes during a save. They would look saved, although the request doesn't contain
      // them.
      if (!action.busy) change(changes)
    },
    busy: action.busy,
    // `STEP.look` is the first step after those for tools.
    skipTools: () => goToStep(STEP.look, 'skip_tools'),
    finish: exits.finish,
  }
  return {
    /** Props of the current step's screen. */
    screenProps,
    step,
    steps,
    stepIndex,
    isLoading,
    /**
     * Whether the step's video can be loaded. Unlike the rest of the step, it only needs the
     * account's data.
     */
    isVideoReady: !data.account.loading,
    canContinue: !isLoading && (step.isReady?.(screenProps) ?? true),
    errors: {
      /** Error of the last action or voice. */
      message: action.error ?? voiceError,
      load: data.getLoadErrors({ hasChangedStep }),
      hasProgressError: progress.hasError,
    },
    actions: {
      saveAndContinue,
      goBack: () => goToStep(steps[stepIndex - 1]?.id ?? STEP.welcome, 'visit'),
      finishLater: exits.finishLater,
      closeNow: exits.closeNow,
      reloadTools,
      retryProgress: () => void progress.retry(),
    },
  }
}

/** Calls `run` when `isReady` becomes true for the first time. */
function useRunOnceWhen(isReady: boolean, run: () => void) {
  const hasRun = useRef(false)
  const runLatest = useEffectEvent(run)
  useEffect(() => {
    if (!isReady || hasRun.current) return
    hasRun.current = true
    runLatest()
  }, [isReady])
}
