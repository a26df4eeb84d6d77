import { useState } from 'react'
import { useActionRunner, useForm, useLoad, usePoll, type Loaded } from '../../kit/data/index.ts'
import { Button, HintText, Notice, ActionError, Section, useToast } from '../../kit/ui/index.ts'
import { hasSetupContent, SETUP_TITLES, type SetupTarget } from './fields.ts'
import { SuggestionReview } from './SuggestionReview.tsx'
import {
  discardSetupRun,
  isSetupRunning,
  loadCurrentSetupRun,
  startSetupRun,
  type GuidedSetupRun,
  type GuidedSetupSuggestion,
} from './run.ts'
import {
  INITIAL_SOURCE_VALUES,
  getSetupRequestBody,
  type SetupSource,
  type SourceValues,
} from './source.ts'
import { SetupSourceForm } from './SetupSourceForm.tsx'
import './guided-setup.css'

export interface GuidedSetupProps {
  target: SetupTarget
  /** Id of the company. There are no suggestions until the company has been saved. */
  companyId?: number
  /** Current values of the form. The service takes them into account for its suggestions. */
  context?: object
  title?: string
  /** Makes the section less prominent, for a form that is already filled in. */
  compact?: boolean
  /** Whether the user can save suggested entries for People & Dates here. */
  allowFacts?: boolean
  /**
   * Fills a suggestion into the form. Throws an error with a message for the user if that isn't
   * possible.
   */
  onUse: (suggestion: GuidedSetupSuggestion) => void
}

const INITIAL_SOURCES: Partial<Record<SetupTarget, SetupSource>> = {
  faqs: 'existing',
  policies: 'existing',
  company: 'website',
}

const COMPACT_TITLES: Partial<Record<SetupTarget, string>> = {
  profile: 'Update profile with Quorvin',
  company: 'Update company with Quorvin',
}

const POLL_MS = 5000

/**
 * Suggests values for a form, based on a website, pasted text or the user's emails. The user
 * reviews each suggestion and saves the form.
 */
export default function GuidedSetup(props: GuidedSetupProps) {
  const { target, context: formValues = {}, companyId = 0 } = props
  const [isCompactByDefault] = useState(
    () => (target === 'profile' || target === 'company') && hasSetupContent(target, formValues),
  )
  const isCompact = props.compact ?? isCompactByDefault
  const [isOpen, setOpen] = useState(false)
  return (
    <Section
      icon="sparkles"
      title={props.title ?? ((isCompact && COMPACT_TITLES[target]) || SETUP_TITLES[target])}
      {...(isCompact && { className: 'qv-section-quiet' })}
      hidesTitleFromAssistant
      mountOnOpen
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <GuidedSetupContent key={`${target} ${companyId}`} {...props} isOpen={isOpen} />
    </Section>
  )
}

function GuidedSetupContent(props: GuidedSetupProps & { isOpen: boolean }) {
  const { target, context: formValues = {}, companyId = 0, allowFacts = true, isOpen } = props
  const currentRun = useLoad(
    ['guided setup', target, companyId],
    (signal) => loadCurrentSetupRun(target, companyId, signal),
    { enabled: isOpen },
  )
  const run = currentRun.data ?? null
  usePoll(currentRun.reload, {
    everyMs: POLL_MS,
    enabled: isOpen && run !== null && isSetupRunning(run) && !currentRun.error,
  })
  const action = useActionRunner()
  const toast = useToast()
  const form = useSetupSourceForm({ target, companyId, formValues, currentRun })

  const discardGuidedSetupRun = (discardedRun: GuidedSetupRun) =>
    void action.run('discard', async () => {
      await discardSetupRun(discardedRun.id)
      currentRun.setData(() => null)
      toast('Review discarded. Anything already saved in another section is unchanged.')
    })

  return (
    <div className="qv-guided-setup">
      <HintText>Share your information → review suggestions → choose what to use.</HintText>
      {run ? (
        <>
          <GuidedSetupProgress run={run} />
          {run.status === 'ready' && (
            <SuggestionReview
              key={run.id}
              run={run}
              target={target}
              formValues={formValues}
              allowFacts={allowFacts}
              action={action}
              showToast={toast}
              onUse={props.onUse}
            />
          )}
          <div>
            <Button size="small" disabled={action.busy} onClick={() => discardGuidedSetupRun(run)}>
              {isSetupRunning(run) ? 'Cancel review' : 'Discard review / start again'}
            </Button>
          </div>
        </>
      ) : (
        <SetupSourceForm
          form={form}
          target={target}
          isOpen={isOpen}
          canStart={currentRun.data !== undefined || currentRun.error !== null}
          needsCompany={target !== 'profile' && !companyId}
        />
      )}
      <ActionError>{action.error}</ActionError>
      {/* Don't show the same error twice. Requesting new suggestions also loads the existing ones,
          so both can fail with the same error. */}
      {currentRun.error && currentRun.error !== form.error && (
        <Notice
          tone="error"
          onRetry={() => void currentRun.reload()}
          retrying={currentRun.refreshing}
        >
          {currentRun.error}
        </Notice>
      )}
      <Section
        title="Privacy & source handling"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <HintText>
          Source samples and suggestions are private to your login, encrypted at rest and deleted
          after 24 hours by the scheduled processor. Discard removes them sooner. Selected content
          is sent to your configured AI provider for analysis. Drafts never become memories
          automatically. Profile Save updates your context; People &amp; Dates Save uses the
          existing private facts and memory system.
        </HintText>
      </Section>
    </div>
  )
}

interface SetupSourceFormOptions {
  target: SetupTarget
  companyId: number
  formValues: object
  currentRun: Loaded<GuidedSetupRun | null>
}

/**
 * Form for choosing what the suggestions are based on. Submitting it starts a run. The values are
 * kept for the next run.
 */
function useSetupSourceForm(options: SetupSourceFormOptions) {
  const { target, companyId, formValues, currentRun } = options
  const [savedValues, setSavedValues] = useState<SourceValues>(() => ({
    ...INITIAL_SOURCE_VALUES,
    source: INITIAL_SOURCES[target] ?? 'paste',
    website: getWebsiteFromForm(formValues),
  }))
  return useForm(
    savedValues,
    async (values) => {
      // If the existing suggestions couldn't be loaded before, try again first, because generating
      // new ones would cost money.
      const existingRun = await currentRun.waitForData()
      if (!existingRun) {
        const startedRun = await startSetupRun(
          getSetupRequestBody(target, companyId, values, formValues),
        )
        currentRun.setData(() => startedRun)
      }
      setSavedValues(values)
      return values
    },
    { createsRecord: true },
  )
}

function getWebsiteFromForm(formValues: object): string {
  const { website } = formValues as { website?: unknown }
  return typeof website === 'string' ? website : ''
}

function GuidedSetupProgress({ run }: { run: GuidedSetupRun }) {
  const hasFailed = run.status === 'failed'
  const isReady = run.status === 'ready'
  return (
    <Notice tone={hasFailed ? 'warning' : isReady ? 'success' : 'info'}>
      <strong>
        {isReady
          ? 'Ready for your review'
          : hasFailed
            ? 'Review needs attention'
            : 'Working in the background'}
      </strong>
      {(run.error || !isReady) && <p>{run.error || run.progress}</p>}
      {isSetupRunning(run) && (
        <p>
          You can close this panel. Return here to see progress; a large Sent sample can take
          several minutes.
        </p>
      )}
    </Notice>
  )
}
