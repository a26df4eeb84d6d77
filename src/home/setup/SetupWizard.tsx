import { ArrowLeft, ArrowRight, Rocket } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { useDebouncedValue } from '../../kit/data/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  ModalDialog,
  Notice,
  ActionError,
  useIsPhone,
} from '../../kit/ui/index.ts'
import { GuidanceVideo } from './GuidanceVideo.tsx'
import { STEP } from './progress.ts'
import { prepareStepTransition } from './slide.ts'
import { useSetupWizard } from './useSetupWizard.ts'
import './setup.css'

/**
 * Time during which the button of a new step ignores clicks. Otherwise, a double-click on the
 * previous step's button would also save the new step, which the user hasn't seen.
 */
const ARRIVING_MS = 400

/**
 * Setup for new users, in which they choose an AI persona, the app's look and their starting page.
 */
export default function SetupWizard({ host, onClose }: DialogProps<'setup_wizard'>) {
  const body = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  /**
   * Starts the transition to the next step. Set just before that step renders, and called by the
   * layout effect below when it has rendered.
   */
  const startSlide = useRef<() => void>(null)
  const isPhone = useIsPhone()
  const wizard = useSetupWizard(host, onClose, (direction) => {
    if (body.current) startSlide.current = prepareStepTransition(body.current, direction)
  })
  const { screenProps, step, steps, stepIndex, isLoading, errors, actions } = wizard
  const { busy: isBusy, voicePlayer, skipTools } = screenProps
  const { Screen } = step
  const isArriving = useDebouncedValue(step.id, ARRIVING_MS) !== step.id

  useLayoutEffect(() => {
    if (!startSlide.current) return
    content.current?.focus({ preventScroll: true })
    if (body.current) body.current.scrollTop = 0
    startSlide.current()
    startSlide.current = null
  }, [step.id])

  const keepMenuButton = step.isForTools && (
    <Button tone="quiet" disabled={isBusy} onClick={skipTools}>
      Keep my current menu
    </Button>
  )
  return (
    <ModalDialog
      className="qv-onboarding"
      size="full"
      toolGroup="setup"
      icon="settings"
      title={<span id="quorvin-setup-title">Set Up Quorvin</span>}
      note={
        <p>
          Step {stepIndex + 1} of {steps.length}
        </p>
      }
      closeLabel="Finish setup later"
      busy={isBusy}
      onEscape={actions.finishLater}
      // During a save, close the setup without waiting for the save, because it may hang.
      onClose={isBusy ? actions.closeNow : actions.finishLater}
    >
      <ol className="qv-setup-progress" aria-label="Setup progress">
        {steps.map(({ id, label }, index) => (
          <li
            key={id}
            aria-current={index === stepIndex ? 'step' : undefined}
            data-done={index < stepIndex || undefined}
          >
            {label}
          </li>
        ))}
      </ol>
      <div className="qv-setup-viewport">
        <div ref={body} className="qv-setup-body">
          <GuidanceVideo
            step={step.id}
            videoName={step.videoName}
            isReady={wizard.isVideoReady}
            shouldPause={Boolean(voicePlayer.loading ?? voicePlayer.playing)}
            onPlaybackStarted={voicePlayer.stop}
          />
          <section
            ref={content}
            className="qv-setup-content"
            tabIndex={-1}
            aria-label={step.label}
            aria-busy={isBusy}
            // Focus the content first. Otherwise "Finish later" would get the focus, and pressing
            // Enter would close the setup.
            data-qv-focus-first=""
          >
            {isLoading ? (
              <p role="status">Loading your setup choices…</p>
            ) : (
              <Screen {...screenProps} />
            )}
            {isPhone && keepMenuButton}
          </section>
        </div>
      </div>
      <DialogFooter>
        {errors.load.message && (
          <Notice tone="error" onRetry={errors.load.retry} retrying={errors.load.isRetrying}>
            {errors.load.message}
          </Notice>
        )}
        <ActionError
          {...(step.isForTools && {
            onRetry: actions.reloadTools,
            retryLabel: 'Reload Tool Choices',
          })}
        >
          {errors.message}
        </ActionError>
        {errors.hasProgressError && (
          <Notice tone="warning" onRetry={actions.retryProgress} retryLabel="Retry saving progress">
            Your setup progress could not sync. Your current screen is kept on this device. Retry
            before finishing.
          </Notice>
        )}
        <div>
          <Button tone="quiet" disabled={isBusy} onClick={actions.finishLater}>
            Finish later
          </Button>
          {!isPhone && keepMenuButton}
        </div>
        {stepIndex > 0 && (
          <Button
            icon={<ArrowLeft />}
            data-qv-way-back=""
            disabled={isBusy}
            onClick={actions.goBack}
          >
            Back
          </Button>
        )}
        <Button
          tone="primary"
          busy={isBusy}
          disabled={!wizard.canContinue}
          {...(isArriving && { 'aria-disabled': true, 'data-arriving': '' })}
          onClick={() => {
            if (!isArriving) actions.saveAndContinue()
          }}
        >
          {isBusy ? 'Saving…' : (step.button ?? 'Continue')}
          {!isBusy &&
            (step.id === STEP.finish ? <Rocket aria-hidden /> : <ArrowRight aria-hidden />)}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
