import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { session } from '../../lib/session.ts'
import { markTourDismissed } from '../tour.ts'
import {
  loadAccountForSetup,
  loadSavedSetupStep,
  loadStartingModels,
  loadDashboardTemplates,
  loadToolMenu,
} from './load.ts'
import {
  createSetupProgressQueue,
  clearStoredSetupProgress,
  getOnboardingStepStorageKey,
  STEP,
  type StepId,
} from './progress.ts'
import { saveSetupStep, sendOnboardingProgress } from './save.ts'
import type { Choices, FinishTarget, Setup } from './setup.ts'
import { canChooseOnboardingTools } from './toolGoals.ts'
import { useSetupChoices } from './useSetupChoices.ts'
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
  const account = useLoad(['setup', 'account'], loadAccountForSetup)
  const dashboard = useLoad(['setup', 'templates'], loadDashboardTemplates)
  const tools = useLoad(['setup', 'tools'], loadToolMenu)
  const savedStep = useLoad(['setup', 'step'], loadSavedSetupStep)
  const startingModels = useLoad(['setup', 'models'], (signal) => loadStartingModels(signal))
  // The step for choosing a model shows its own loading state and error.
  const loads = [account, dashboard, tools, savedStep]
  const isLoading = loads.some(({ loading }) => loading)

  const isOwner = account.data?.isOwner
  const { choices, change, menu, models, defaultModelId, specialties } = useSetupChoices(
    {
      account: account.data,
      dashboard: dashboard.data,
      toolMenu: tools.data,
      startingModels: startingModels.data,
    },
    storageKey,
  )

  const { step, steps, stepIndex, hasOpenedStep, openStep, correctStoredStep } = useSetupStep(
    storageKey,
    savedStep.data,
    menu !== null,
  )

  const [hasProgressError, setProgressError] = useState(false)
  const [hasTriedToLeave, setTriedToLeave] = useState(false)
  const [queueProgress] = useState(() =>
    createSetupProgressQueue(sendOnboardingProgress, setProgressError),
  )
  const action = useActionRunner()
  const { voice, voiceError, stopSample } = useVoicePreview()

  const hasReportedFirstStep = useRef(false)
  const reportFirstStep = useEffectEvent(() => {
    if (hasReportedFirstStep.current) return
    hasReportedFirstStep.current = true
    correctStoredStep()
    void queueProgress({ event: 'visit', step: step.id })
  })
  useEffect(() => {
    if (!isLoading) reportFirstStep()
  }, [isLoading])

  function goToStep(nextStepId: StepId, event: 'visit' | 'advance' | 'skip_tools' = 'advance') {
    if (nextStepId === step.id) return
    void queueProgress(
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
      // If saving the progress fails, keep the setup open. `hasProgressError` then shows a notice
      // with a retry button.
      const { showsGuide } = choices
      const isSaved = await queueProgress({
        event: 'finish',
        step: STEP.finish,
        visible: showsGuide,
      })
      if (!isSaved) return
      clearStoredSetupProgress(storageKey)
      dismissTourAndCloseSetup()
      emitAppEvent('quorvin:getting-started-changed')
      openPageAfterSetup(host, pageToOpen)
    })

  const nextStep = steps[stepIndex + 1]
  const setup: Setup = {
    userName: user?.name?.trim().split(' ')[0] ?? '',
    choices,
    choose: changeIfIdle,
    busy: action.busy,
    isOwner,
    personaName: account.data?.personaName ?? 'Quorvin',
    hasCustomPersona: account.data?.hasCustomPersona ?? false,
    specialties,
    themeDefaults: account.data?.lists,
    menu,
    templates: dashboard.data?.templates ?? [],
    models: {
      list: models,
      defaultModelId,
      notice: startingModels.data?.notice ?? '',
      isLoading: startingModels.refreshing,
      problem: startingModels.error,
      reload: () => void startingModels.reload(),
    },
    voice,
    skipTools: () => goToStep(STEP.look, 'skip_tools'),
    finish: finishSetup,
  }
  // Hide the error for the list of tools once the user has opened another step, because the setup
  // also works without this list.
  const failedLoads = loads.filter((load) => load.error && (!hasOpenedStep || load !== tools))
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
    isVideoReady: !account.loading,
    canContinue: !isLoading && (step.isReady?.(setup) ?? true),
    error: action.error ?? voiceError,
    loadError: failedLoads.map(({ error }) => error).join(' '),
    retryFailedLoads: () => failedLoads.forEach(({ reload }) => void reload()),
    isReloading: failedLoads.some(({ refreshing }) => refreshing),
    hasProgressError,
    retryProgress: () => void queueProgress(),
    saveAndContinue() {
      if (!nextStep) return finishSetup('dashboard')
      void action.run('next', async () => {
        stopSample()
        await saveSetupStep(step.id, choices, {
          host,
          account: account.data,
          onToolMenuSaved: (savedMenu) => tools.change(() => savedMenu),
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
      const hasFailedBefore = hasProgressError && hasTriedToLeave
      // Don't send the current step before everything has loaded. It could overwrite the step that
      // the user has reached on another device.
      if (isLoading || hasFailedBefore) return dismissTourAndCloseSetup()
      void action.run('later', async () => {
        setTriedToLeave(true)
        if (await queueProgress({ event: 'pause', step: step.id })) dismissTourAndCloseSetup()
      })
    },
    reloadTools: () =>
      void action.run('tools', async () => {
        if (!(await tools.reload())) throw new Error('Tool choices could not be reloaded.')
        if (!canChooseOnboardingTools(await tools.current())) goToStep(STEP.look, 'visit')
      }),
  }
}

function openPageAfterSetup(host: PanelHost, target: FinishTarget): void {
  if (target === 'calendar') host.open('integrations', { initialCategory: 'calendars' })
  else if (target === 'email') host.open('integrations', { initialCategory: 'email' })
  else if (target === 'chat') {
    host.newConversation('chat')
    host.prefill('Help me plan my day.')
  } else host.newConversation('dashboard')
}
