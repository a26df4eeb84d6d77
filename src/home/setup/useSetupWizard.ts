import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { session } from '../../lib/session.ts'
import { markTourDismissed } from '../tour.ts'
import {
  clearStoredSetupProgress,
  getOnboardingStepStorageKey,
  STEP,
  type StepId,
} from './progress.ts'
import { saveSetupStep } from './save.ts'
import type { Choices, FinishTarget, Setup } from './setup.ts'
import { canChooseOnboardingTools } from './toolGoals.ts'
import { useSetupChoices } from './useSetupChoices.ts'
import { useSetupData } from './useSetupData.ts'
import { useSetupProgress } from './useSetupProgress.ts'
import { useSetupStep } from './useSetupStep.ts'
import { useVoicePreview } from './useVoicePreview.ts'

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
  const [user] = useState(() => session().user)
  const storageKey = getOnboardingStepStorageKey(user?.id)
  const data = useSetupData()
  const { toolMenu, startingModels, isLoading } = data
  const account = data.account.data
  const { choices, change, menu, models, specialties, templates } = useSetupChoices(
    data,
    storageKey,
  )
  const { step, steps, stepIndex, hasOpenedStep, openStep, correctStoredStep } = useSetupStep(
    storageKey,
    data.savedStep.data,
    menu !== null,
  )
  const action = useActionRunner()
  const { voice, voiceError, stopSample } = useVoicePreview()
  const progress = useSetupProgress()

  // Wait for the data, because it determines the first step.
  useRunOnceWhen(!isLoading, () => {
    correctStoredStep()
    void progress.queueEvent({ event: 'visit', step: step.id })
  })

  /**
   * Opens another step, and reports it to the service. The default event means that the user has
   * completed the current step.
   */
  function goToStep(nextStepId: StepId, event: 'visit' | 'advance' | 'skip_tools' = 'advance') {
    if (nextStepId === step.id) return
    void progress.queueEvent(
      event === 'visit'
        ? { event, step: nextStepId }
        : { event, step: step.id, next_step: nextStepId },
    )
    voice.stop()
    action.clearError()
    const isForward = steps.findIndex(({ id }) => id === nextStepId) > stepIndex
    onLeaveStep(isForward ? 1 : -1)
    openStep(nextStepId)
  }

  function changeIfIdle(changes: Partial<Choices>) {
    // Ignore changes during a save. They would look saved, although the request doesn't contain
    // them.
    if (!action.busy) change(changes)
  }

  function dismissTourAndCloseSetup() {
    void markTourDismissed()
    onClose()
  }

  const finishSetup = (pageToOpen: FinishTarget) =>
    void action.run('finish', async () => {
      const isSaved = await progress.queueEvent({
        event: 'finish',
        step: STEP.finish,
        visible: choices.showsGuide,
      })
      // Keep the setup open. `progress.hasError` then shows a notice with a retry button.
      if (!isSaved) return
      clearStoredSetupProgress(storageKey)
      dismissTourAndCloseSetup()
      emitAppEvent('quorvin:getting-started-changed')
      openPageAfterSetup(host, pageToOpen)
    })

  const setup: Setup = {
    choices,
    choose: changeIfIdle,
    menu,
    models,
    specialties,
    templates,
    busy: action.busy,
    userName: user?.name?.trim().split(' ')[0] ?? '',
    isOwner: account?.isOwner,
    personaName: account?.personaName ?? 'Quorvin',
    hasCustomPersona: account?.hasCustomPersona ?? false,
    themeDefaults: account?.lists,
    voice,
    skipTools: () => goToStep(STEP.look, 'skip_tools'),
    finish: finishSetup,
  }
  return {
    setup,
    step,
    steps,
    stepIndex,
    isLoading,
    /**
     * Whether the step's video can be loaded. Unlike the rest of the step, it only needs the
     * account's data.
     */
    isVideoReady: !data.account.loading,
    canContinue: !isLoading && (step.isReady?.(setup) ?? true),
    error: action.error ?? voiceError,
    loadErrors: data.getLoadErrors({ hasOpenedStep }),
    hasProgressError: progress.hasError,
    retryProgress: () => void progress.queueEvent(),
    saveAndContinue() {
      const nextStep = steps[stepIndex + 1]
      if (!nextStep) return finishSetup('dashboard')
      void action.run('next', async () => {
        // Unlike `voice.stop`, this keeps the error if the voice couldn't be played.
        stopSample()
        await saveSetupStep(step.id, choices, {
          host,
          account,
          onToolMenuSaved: (savedMenu) => toolMenu.change(() => savedMenu),
          onModelsReloaded: (latestModels) => startingModels.change(() => latestModels),
        })
        goToStep(nextStep.id)
      })
    },
    goBack: () => goToStep(steps[stepIndex - 1]?.id ?? STEP.welcome, 'visit'),
    close: dismissTourAndCloseSetup,
    /**
     * Saves the progress and closes the setup. If saving fails, the next click closes it anyway.
     */
    finishLater() {
      if (action.busy) return
      // Don't send the current step before everything has loaded. It could overwrite the step that
      // the user has reached on another device.
      if (isLoading || progress.hasFailedToPause) return dismissTourAndCloseSetup()
      void action.run('later', async () => {
        if (await progress.pause(step.id)) dismissTourAndCloseSetup()
      })
    },
    reloadTools: () =>
      void action.run('tools', async () => {
        if (!(await toolMenu.reload())) throw new Error('Tool choices could not be reloaded.')
        if (!canChooseOnboardingTools(await toolMenu.current())) goToStep(STEP.look, 'visit')
      }),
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

function openPageAfterSetup(host: PanelHost, target: FinishTarget): void {
  if (target === 'calendar') host.open('integrations', { initialCategory: 'calendars' })
  else if (target === 'email') host.open('integrations', { initialCategory: 'email' })
  else if (target === 'chat') {
    host.newConversation('chat')
    host.prefill('Help me plan my day.')
  } else host.newConversation('dashboard')
}
