/*
 * Runs the setup: it loads the account, templates, tools, models and last step, combines them with
 * what the user has chosen, and moves between the steps. The user's changes are kept apart from
 * the loaded data, and the choices are derived from both on each render. Continuing saves the
 * current step first and moves on only if that succeeds. Each move is stored on this device and
 * also reported as a progress event. Saving and finishing share one action, and its busy state
 * blocks changes in the meantime.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAction, useLoad } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { useVoiceSample } from '../../kit/ui/index.ts'
import { announce } from '../../lib/events.ts'
import { session } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'
import {
  choosePreset,
  chromeBarsFlags,
  chromeBarsFromFlags,
  findPersona,
  loadSpecialties,
  type AccountSettings,
} from '../../settings/index.ts'
import { markTourDismissed } from '../tour.ts'
import {
  loadAccount,
  loadLeftStep,
  loadStartingModels,
  loadTemplates,
  loadTools,
  type SetupAccount,
} from './load.ts'
import {
  createProgress,
  forgetSetup,
  hasStoredStep,
  readOnboardingStep,
  stepKey,
  type OnboardingProgressEvent,
} from './progress.ts'
import {
  saveAccountChoice,
  saveDashboardChoice,
  saveStartingModel,
  saveToolChoices,
  sendProgress,
  showSavedLook,
} from './save.ts'
import type { Choices, FinishTarget, Setup } from './setup.ts'
import { resumedStep, stepsInOrder } from './steps.tsx'
import { chooseTools, offersToolSteps, restorePlan } from './toolGoals.ts'

/**
 * Lets a field be present with the value undefined, which `choose` needs to reset the specialty.
 */
type Chosen = { [Name in keyof Choices]?: Choices[Name] | undefined }

/** The current step of the setup, the user's choices, and the actions of the buttons. */
export function useSetup(host: PanelHost, onClose: () => void, onLeaveStep: (to: 1 | -1) => void) {
  // Read once, so the storage key stays the same while the setup is open.
  const [user] = useState(() => session().user)
  const key = stepKey(user?.id)
  const account = useLoad(['setup', 'account'], loadAccount)
  const dashboard = useLoad(['setup', 'templates'], loadTemplates)
  const tools = useLoad(['setup', 'tools'], loadTools)
  const left = useLoad(['setup', 'step'], loadLeftStep)
  // Left out of `reads` below, so a slow or failed model list doesn't hold up the other steps. Its
  // state reaches the screens through `setup.models`.
  const roster = useLoad(['setup', 'models'], (signal) => loadStartingModels(signal))
  const reads = [account, dashboard, tools, left]
  const isLoading = reads.some(({ loading }) => loading)

  const [chosen, setChosen] = useState<Chosen>({})
  const isOwner = account.data?.isOwner
  const industry = chosen.industry ?? account.data?.settings.industry ?? 'general'
  // The industry is part of the key, so choosing another one loads its own list.
  const known = useLoad(
    ['setup', 'specialties', industry],
    (signal) => loadSpecialties(industry, signal),
    { when: isOwner === true },
  )
  const menu = offersToolSteps(tools.data ?? null) ? tools.data! : null
  const models = roster.data?.models ?? []
  const usual = roster.data?.usual ?? ''
  // The plan from this session comes first, then the one remembered on this device, then an empty
  // one.
  const plan = chosen.plan ?? (menu ? restorePlan(menu, key) : { goals: [], values: {} })
  // Later entries win: saved values, then the user's choices, then fields that must fit the loaded
  // lists. For the specialty, undefined means "not chosen", while null is a real choice. After a
  // change of industry it is undefined, so the first loaded specialty is preselected, or null
  // until there is one. A model that is no longer in the list gives way to the usual one.
  const choices: Choices = {
    ...choicesOf(account.data),
    template: dashboard.data?.template ?? '',
    showsGuide: true,
    ...filled(chosen),
    industry,
    specialty:
      chosen.specialty === undefined
        ? chosen.industry === undefined
          ? (account.data?.settings.industry_specialty ?? null)
          : (known.data?.[0]?.value ?? null)
        : chosen.specialty,
    plan: menu
      ? { ...plan, values: chooseTools(menu, (tool) => plan.values[tool] === true) }
      : plan,
    model: models.some(({ id }) => id === chosen.model) ? chosen.model! : usual,
  }

  // A step that was saved on this device has priority over one from another device.
  const [kept] = useState(() => (hasStoredStep(key) ? readOnboardingStep(key) : null))
  // Id of the step the user last moved to, or null before the first move. It then outranks both
  // stored steps.
  const [gone, setGone] = useState<number | null>(null)
  const step = resumedStep(gone ?? kept ?? left.data ?? 0, menu !== null)
  const steps = stepsInOrder(menu !== null)
  const stepIndex = steps.indexOf(step)

  const [isStuck, setStuck] = useState(false)
  const [hasTriedToLeave, setTriedToLeave] = useState(false)
  const [progress] = useState(() => createProgress(sendProgress, setStuck))
  const action = useAction()
  const [voiceError, setVoiceError] = useState<string | null>(null)
  const voice = useVoiceSample(() =>
    setVoiceError('That voice preview is temporarily unavailable.'),
  )

  // Loading can start and end again after a reload, but the first visit must be reported only
  // once.
  const hasBegun = useRef(false)
  const begin = useEffectEvent(() => {
    if (hasBegun.current) return
    hasBegun.current = true
    // The stored step may not be the one that is shown, for example if it is no longer offered.
    // Store the one that is.
    if (kept !== null && kept !== step.id) localStore.write(key, String(step.id))
    void progress({ event: 'visit', step: step.id })
  })
  // Until everything has loaded, the step can still change, so the visit isn't reported earlier.
  useEffect(() => {
    if (!isLoading) begin()
  }, [isLoading])

  // Moves to the step with the id `to`, without saving choices. Only "advance" and "skip_tools"
  // report both steps. Other moves count as a visit to the new one.
  function go(to: number, event: OnboardingProgressEvent['event'] = 'advance') {
    if (to === step.id) return
    void progress(
      event === 'advance' || event === 'skip_tools'
        ? { event, step: step.id, next_step: to }
        : { event: 'visit', step: to },
    )
    voice.stop()
    setVoiceError(null)
    action.clearError()
    // This must run before `setGone`, while the old content is still there to animate. The
    // direction compares positions, not ids, because the ids don't follow the display order: step
    // 3 comes after step 6.
    onLeaveStep(steps.findIndex(({ id }) => id === to) > stepIndex ? 1 : -1)
    localStore.write(key, String(to))
    setGone(to)
  }

  function choose(changes: Partial<Choices>) {
    // A change during the save would look as if it was being saved, too.
    if (action.busy) return
    const isNewTrade = changes.industry !== undefined
    // The reset comes before the changes, so a change that sets both industry and specialty keeps
    // its specialty.
    setChosen((all) => ({ ...all, ...(isNewTrade && { specialty: undefined }), ...changes }))
    if (changes.plan) localStore.writeJson(`${key}.tools`, changes.plan)
  }

  /** Saves the choices of the current step. */
  async function save(): Promise<void> {
    const { persona, specialty, shape, bars } = choices
    // Steps without a case have nothing to save. An error thrown here keeps the user on the step,
    // because `proceed` calls `go` only afterwards.
    switch (step.id) {
      case 1:
        if (isOwner && persona !== 'custom' && !findPersona(persona))
          throw new Error('Choose one of the eight Quorvin personas to continue.')
        voice.stop()
        return saveAccountChoice(host, isOwner, { persona })
      case 2:
        return saveAccountChoice(host, isOwner, { industry, industry_specialty: specialty })
      case 3:
        await saveAccountChoice(host, isOwner, {
          ...themeChoice(choices.theme, account.data?.settings),
          interface_shape: shape,
          chrome_bars: chromeBarsFromFlags(bars.header, bars.footer),
        })
        // Don't wait until the new look has been applied.
        void showSavedLook()
        return
      case 4:
        return saveDashboardChoice(choices.template)
      case 6: {
        // Put the saved result in the loaded tools, so that the menu matches it without another
        // request.
        const saved = await saveToolChoices(host, choices.plan.values)
        tools.change(() => saved)
        return
      }
      case 7: {
        const { fresh, isSaved } = await saveStartingModel(host, choices.model)
        // Update the list even if the model wasn't saved, so that the user can pick from the
        // current models after the error.
        roster.change(() => fresh)
        if (!isSaved)
          throw new Error(
            'Your available models changed. Please select an available model and continue.',
          )
      }
    }
  }

  function close() {
    void markTourDismissed()
    onClose()
  }

  // The stored progress is only forgotten once the event has been sent. If that fails, the setup
  // stays open and can still be resumed.
  const finish = (target: FinishTarget) =>
    void action.run('finish', async () => {
      // If this fails, a notice with a retry button is shown.
      if (!(await progress({ event: 'finish', step: 8, visible: choices.showsGuide }))) return
      forgetSetup(key)
      close()
      announce('quorvin:getting-started-changed')
      lead(host, target)
    })

  const next = steps[stepIndex + 1]
  const setup: Setup = {
    userName: user?.name?.trim().split(' ')[0] ?? '',
    choices,
    choose,
    busy: action.busy,
    isOwner,
    personaName: account.data?.personaName ?? 'Quorvin',
    hasCustomPersona: account.data?.hasCustomPersona ?? false,
    specialties: {
      options: known.data ?? [],
      isLoading: known.loading,
      isUndecided: known.loading && chosen.industry !== undefined && chosen.specialty === undefined,
    },
    lists: account.data?.lists,
    menu,
    templates: dashboard.data?.templates ?? [],
    models: {
      list: models,
      usual,
      notice: roster.data?.notice ?? '',
      isLoading: roster.refreshing,
      problem: roster.error,
      reload: () => void roster.reload(),
    },
    voice: {
      ...voice,
      // Stopping or starting a sample also removes the error of the previous one.
      stop() {
        setVoiceError(null)
        voice.stop()
      },
      toggle(name, order) {
        setVoiceError(null)
        voice.toggle(name, order)
      },
    },
    skipTools: () => go(3, 'skip_tools'),
    finish,
  }
  // The setup also works without the tools, so their error is only shown at first.
  const failed = reads.filter((read) => read.error && (gone === null || read !== tools))
  return {
    setup,
    step,
    steps,
    stepIndex,
    isLoading,
    /** The video only has to wait for the account. */
    isFilmReady: !account.loading,
    canContinue: !isLoading && (step.isReady?.(setup) ?? true),
    error: action.error ?? voiceError,
    failure: failed.map(({ error }) => error).join(' '),
    // Reloads only what failed, and leaves the other data as it is.
    loadFailed: () => failed.forEach(({ reload }) => void reload()),
    isReloading: failed.some(({ refreshing }) => refreshing),
    isStuck,
    retry: () => void progress(),
    proceed() {
      if (!next) return finish('dashboard')
      void action.run('next', async () => {
        await save()
        go(next.id)
      })
    },
    // Going back doesn't save the current step. On the first step there is no previous one, so the
    // id falls back to 0.
    back: () => go(steps[stepIndex - 1]?.id ?? 0, 'visit'),
    close,
    /**
     * Saves the progress and closes the setup. If saving fails, the next click closes it anyway.
     */
    finishLater() {
      if (action.busy) return
      // The step from another device may not have loaded yet. Don't overwrite it.
      if (isLoading || (isStuck && hasTriedToLeave)) return close()
      // The attempt is noted before the event is sent. If sending fails, the check above then lets
      // the next click close the setup.
      void action.run('later', async () => {
        setTriedToLeave(true)
        if (await progress({ event: 'pause', step: step.id })) close()
      })
    },
    reloadTools: () =>
      void action.run('tools', async () => {
        if (!(await tools.reload())) throw new Error('Tool choices could not be reloaded.')
        // `menu` still belongs to the render that started this, so the check needs the freshly
        // loaded tools. If they can't be chosen anymore, continue with the look.
        if (!offersToolSteps(await tools.current())) go(3, 'visit')
      }),
  }
}

/**
 * Drops undefined values, which would otherwise overwrite the saved ones when spread. Null stays,
 * because it is a valid specialty.
 */
const filled = (chosen: Chosen) =>
  Object.fromEntries(
    Object.entries(chosen).filter(([, value]) => value !== undefined),
  ) as Partial<Choices>

/** Returns the account's settings, or the defaults if the settings aren't known. */
function choicesOf(account: SetupAccount | undefined) {
  const settings = account?.settings
  return {
    persona: account?.persona ?? 'quorvin',
    theme: settings?.theme_preset ?? 'classic',
    shape: settings?.interface_shape ?? 'rounded',
    bars: chromeBarsFlags(settings?.chrome_bars),
  }
}

/** Choosing another theme replaces the custom colors of the last one, as in the settings. */
const themeChoice = (theme: string, saved: AccountSettings | undefined) =>
  saved?.theme_overrides && saved.theme_preset !== theme
    ? choosePreset(theme, saved.theme_overrides)
    : { theme_preset: theme }

/**
 * Opens what the user picked at the end. Calendar and email lead to the same panel with a
 * different category, and "dashboard" is handled by the last branch.
 */
function lead(host: PanelHost, target: FinishTarget): void {
  if (target === 'calendar') host.open('integrations', { initialCategory: 'calendars' })
  else if (target === 'email') host.open('integrations', { initialCategory: 'email' })
  else if (target === 'chat') {
    host.newConversation('chat')
    host.prefill('Help me plan my day.')
  } else host.newConversation('dashboard')
}
