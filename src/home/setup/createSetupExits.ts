import type { Action } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { markTourDismissed } from '../tour.ts'
import { clearStoredOnboardingProgress, STEP, type StepId } from './progress.ts'
import type { FinishTarget } from './setup.ts'
import type { OnboardingProgress } from './useOnboardingProgress.ts'

interface SetupExitOptions {
  host: PanelHost
  storageKey: string
  currentStep: StepId
  /** Whether the data that determines the first step is still loading. */
  isLoading: boolean
  /** Whether the app shows its guide for new users after the setup. */
  showsGuide: boolean
  action: Action
  progress: OnboardingProgress
  onClose: () => void
}

/**
 * Creates the functions with which the user leaves the setup:
 *
 * - `finish` completes the setup and opens a page. If this can't be saved, the setup stays open.
 * - `finishLater` saves the current step. If this fails, the next click closes the setup anyway.
 * - `closeNow` closes the setup immediately, even during a save.
 */
export function createSetupExits(options: SetupExitOptions) {
  const { host, storageKey, currentStep, isLoading, showsGuide, action, progress, onClose } =
    options

  function closeNow() {
    // Prevents the setup from opening automatically when the page is loaded again.
    void markTourDismissed()
    onClose()
  }

  function finish(pageToOpen: FinishTarget) {
    void action.run('finish', async () => {
      const isSaved = await progress.queueEvent({
        event: 'finish',
        step: STEP.finish,
        visible: showsGuide,
      })
      // `progress.hasError` then shows a notice with a retry button.
      if (!isSaved) return
      clearStoredOnboardingProgress(storageKey)
      closeNow()
      emitAppEvent('quorvin:getting-started-changed')
      openPageAfterSetup(host, pageToOpen)
    })
  }

  function finishLater() {
    if (action.busy) return
    // Don't send the current step before everything has loaded. It could overwrite the step that the
    // user has reached on another device.
    if (isLoading || progress.hasFailedToPause) {
      closeNow()
      return
    }
    void action.run('later', async () => {
      if (await progress.pause(currentStep)) closeNow()
    })
  }

  return { finish, finishLater, closeNow }
}

function openPageAfterSetup(host: PanelHost, target: FinishTarget): void {
  if (target === 'calendar') host.open('integrations', { initialCategory: 'calendars' })
  else if (target === 'email') host.open('integrations', { initialCategory: 'email' })
  else if (target === 'chat') {
    host.newConversation('chat')
    host.prefill('Help me plan my day.')
  } else host.newConversation('dashboard')
}
