import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { useVoiceSamplePlayer } from '../../kit/ui/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { session } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'
import {
  getSettingsForThemePreset,
  chromeBarsFromFlags,
  findPersona,
  type AccountSettings,
} from '../../settings/index.ts'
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
  hasStoredOnboardingStep,
  readOnboardingStep,
  getOnboardingStepStorageKey,
  STEP,
  type StepId,
} from './progress.ts'
import {
  saveAccountChoice,
  saveDashboardChoice,
  saveStartingModel,
  saveToolChoices,
  sendOnboardingProgress,
  applySavedTheme,
} from './save.ts'
import type { Choices, FinishTarget, Setup } from './setup.ts'
import { getSetupStepToResume, getSetupSteps } from './steps.tsx'
import { canChooseOnboardingTools } from './toolGoals.ts'
import { useSetupChoices } from './useSetupChoices.ts'

/** State of the setup: its current step, the user's choices, and the actions of its buttons. */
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

  // The step that is stored on this device has priority over the one from the service.
  const [storedStep] = useState(() =>
    hasStoredOnboardingStep(storageKey) ? readOnboardingStep(storageKey) : null,
  )
  const [openedStep, setOpenedStep] = useState<StepId | null>(null)
  const step = getSetupStepToResume(
    openedStep ?? storedStep ?? savedStep.data ?? STEP.welcome,
    menu !== null,
  )
  const steps = getSetupSteps(menu !== null)
  const stepIndex = steps.indexOf(step)

  const [hasProgressError, setProgressError] = useState(false)
  const [hasTriedToLeave, setTriedToLeave] = useState(false)
  const [queueProgress] = useState(() =>
    createSetupProgressQueue(sendOnboardingProgress, setProgressError),
  )
  const action = useActionRunner()
  const [voiceError, setVoiceError] = useState<string | null>(null)
  const voice = useVoiceSamplePlayer(() =>
    setVoiceError('That voice preview is temporarily unavailable.'),
  )

  const hasStarted = useRef(false)
  const startProgress = useEffectEvent(() => {
    if (hasStarted.current) return
    hasStarted.current = true
    // If the stored step isn't available, the setup continues at a later one. Store that one.
    if (storedStep !== null && storedStep !== step.id) localStore.write(storageKey, String(step.id))
    void queueProgress({ event: 'visit', step: step.id })
  })
  useEffect(() => {
    if (!isLoading) startProgress()
  }, [isLoading])

  function goToStep(nextStepId: StepId, event: 'visit' | 'advance' | 'skip_tools' = 'advance') {
    if (nextStepId === step.id) return
    void queueProgress(
      event === 'visit'
        ? { event, step: nextStepId }
        : { event, step: step.id, next_step: nextStepId },
    )
    voice.stop()
    setVoiceError(null)
    action.clearError()
    const isForward = steps.findIndex(({ id }) => id === nextStepId) > stepIndex
    onLeaveStep(isForward ? 1 : -1)
    localStore.write(storageKey, String(nextStepId))
    setOpenedStep(nextStepId)
  }

  function changeIfIdle(changes: Partial<Choices>) {
    // Ignore changes during a save. They would look saved, although the request doesn't contain
    // them.
    if (!action.busy) change(changes)
  }

  /** Saves the choices of the current step. */
  async function saveCurrentStep(): Promise<void> {
    const { persona, industry, specialty, shape, bars } = choices
    switch (step.id) {
      case STEP.persona:
        if (isOwner && persona !== 'custom' && !findPersona(persona))
          throw new Error('Choose one of the eight Quorvin personas to continue.')
        voice.stop()
        return saveAccountChoice(host, isOwner, { persona })
      case STEP.knowledge:
        return saveAccountChoice(host, isOwner, { industry, industry_specialty: specialty })
      case STEP.look:
        await saveAccountChoice(host, isOwner, {
          ...buildChosenThemeSettings(choices.theme, account.data?.settings),
          interface_shape: shape,
          chrome_bars: chromeBarsFromFlags(bars.header, bars.footer),
        })
        // Apply the new look in the background, so that the user doesn't have to wait for it.
        void applySavedTheme()
        return
      case STEP.dashboard:
        return saveDashboardChoice(choices.template)
      case STEP.tools: {
        const savedMenu = await saveToolChoices(host, choices.plan.values)
        tools.change(() => savedMenu)
        return
      }
      case STEP.models: {
        const { fresh: latestModels, isSaved } = await saveStartingModel(host, choices.model)
        startingModels.change(() => latestModels)
        if (!isSaved)
          throw new Error(
            'Your available models changed. Please select an available model and continue.',
          )
      }
    }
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
    voice: {
      ...voice,
      stop() {
        setVoiceError(null)
        voice.stop()
      },
      toggle(name, order) {
        setVoiceError(null)
        voice.toggle(name, order)
      },
    },
    skipTools: () => goToStep(STEP.look, 'skip_tools'),
    finish: finishSetup,
  }
  // Hide the error for the list of tools once the user has opened another step, because the setup
  // also works without this list.
  const failedLoads = loads.filter((load) => load.error && (openedStep === null || load !== tools))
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
    failure: failedLoads.map(({ error }) => error).join(' '),
    reloadFailed: () => failedLoads.forEach(({ reload }) => void reload()),
    isReloading: failedLoads.some(({ refreshing }) => refreshing),
    hasProgressError,
    retry: () => void queueProgress(),
    saveAndContinue() {
      if (!nextStep) return finishSetup('dashboard')
      void action.run('next', async () => {
        await saveCurrentStep()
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

/**
 * Returns the settings to save for a theme. As in the appearance settings, selecting another theme
 * removes the custom colors of the previous one.
 */
const buildChosenThemeSettings = (theme: string, savedSettings: AccountSettings | undefined) =>
  savedSettings?.theme_overrides && savedSettings.theme_preset !== theme
    ? getSettingsForThemePreset(theme, savedSettings.theme_overrides)
    : { theme_preset: theme }

function openPageAfterSetup(host: PanelHost, target: FinishTarget): void {
  if (target === 'calendar') host.open('integrations', { initialCategory: 'calendars' })
  else if (target === 'email') host.open('integrations', { initialCategory: 'email' })
  else if (target === 'chat') {
    host.newConversation('chat')
    host.prefill('Help me plan my day.')
  } else host.newConversation('dashboard')
}
