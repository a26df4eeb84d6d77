import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react'
import { useRunWithAlertAfterLeaving, usePoll, useLoadRecord } from '../../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  HintText,
  Notice,
  RecordStates,
  ActionError,
  Spinner,
} from '../../../../kit/ui/index.ts'
import { ignoreResponseData } from '../createSiteApiClient.ts'
import { htmlToText } from '../editor/html.ts'
import type { SectionProps } from '../workspace/sections.ts'
import {
  isDraftBeingGenerated,
  getGeneratedContentTypeLabel,
  readGeneratedDraft,
  type GeneratedDraft,
} from './generatedDrafts.ts'
import type { Generation } from './useDraftGeneration.ts'

interface GeneratedDraftCardProps extends SectionProps {
  jobId: string | number
  generation: Generation
  /**
   * Called after the draft was saved to the site, but only if it has the content type that this
   * section lists.
   */
  onDraftSaved?: (() => void) | undefined
}

const POLL_MS = 2500

/** Shows the progress of a draft until it is saved to the site. */
export function GeneratedDraftCard(props: GeneratedDraftCardProps) {
  const { connection, action, toast, jobId, generation, onDraftSaved } = props
  const { load, isRunning, mightBeRunning } = useGeneratedDraft(props)
  const reportGenerating = useEffectEvent(generation.reportGenerating)
  const card = useRef<HTMLElement>(null)
  // `displayedDraft` also changes when the user opens the same draft again. `showDraft` has then
  // reset the reported state, so report it again.
  useEffect(
    () => reportGenerating(jobId, mightBeRunning),
    [jobId, mightBeRunning, generation.displayedDraft],
  )
  useEffect(() => expandAncestorsAndScroll(card.current), [generation.displayedDraft])
  const runWithAlert = useRunWithAlertAfterLeaving()
  const saveActionName = `import ${jobId}`
  const saveDraftToSite = (draft: GeneratedDraft) =>
    action.run(saveActionName, async () => {
      await runWithAlert(getDraftTitle(draft), () =>
        connection.create('import', { job_id: jobId }, ignoreResponseData),
      )
      generation.finishDraft(jobId)
      toast('Saved to your site as an editable draft. Images are in Media.')
      if (!draft.kind || draft.kind === generation.kind) onDraftSaved?.()
      void connection.refreshes.run()
    })
  return (
    <section
      ref={card}
      className="qv-site-job qv-shape-container"
      role="status"
      aria-label="Generated draft"
    >
      <RecordStates loadState={load}>
        {(draft) => (
          <>
            <h3>
              {isRunning && <Spinner />}
              {[
                getDraftTitle(draft),
                getGeneratedContentTypeLabel(draft.kind || generation.kind),
                draft.state,
              ].join(' · ')}
            </h3>
            {draft.error && <Notice tone="error">{draft.error}</Notice>}
            {draft.state === 'completed' && (
              <GeneratedDraftContent
                draft={draft}
                saveButton={
                  <Button
                    size="small"
                    icon="save"
                    busy={action.isBusy(saveActionName)}
                    disabled={action.busy}
                    onClick={() => void saveDraftToSite(draft)}
                  >
                    Save to site as draft
                  </Button>
                }
              />
            )}
          </>
        )}
      </RecordStates>
      <ActionError>{action.getError(saveActionName)}</ActionError>
    </section>
  )
}

/** Loads a draft, and reloads it regularly until it has been generated. */
function useGeneratedDraft({ site, connection, jobId }: GeneratedDraftCardProps) {
  const load = useLoadRecord(['hosted-job', site.id, jobId], (signal) =>
    connection.read('job', readGeneratedDraft, { job_id: jobId }, signal),
  )
  const [hasLostConnection, setLostConnection] = useState(false)
  const isRunning = load.data !== undefined && isDraftBeingGenerated(load.data.state)
  const canRecoverFromError = load.error !== null && !load.isLost
  usePoll(
    async () => {
      if (!(await load.reload())) throw new Error('No answer')
      setLostConnection(false)
    },
    {
      everyMs: POLL_MS,
      enabled: isRunning || canRecoverFromError,
      onConnectionLost: () => setLostConnection(true),
    },
  )
  // As long as the state is unknown, assume that the draft is still being generated. Otherwise, the
  // user could generate it twice.
  const mightBeRunning =
    !hasLostConnection && !load.isLost && (isRunning || load.data === undefined)
  return { load, isRunning, mightBeRunning }
}

const getDraftTitle = ({ result }: GeneratedDraft) => result.title || 'Generated content'

interface GeneratedDraftContentProps {
  draft: GeneratedDraft
  /** Saves the draft to the site. Hidden if this was already done. */
  saveButton: ReactNode
}

function GeneratedDraftContent({ draft, saveButton }: GeneratedDraftContentProps) {
  const { content_html, description_html, image, image_alt, _draft_import: saved } = draft.result
  const text = htmlToText(content_html || description_html)
  return (
    <>
      {text && <div className="qv-site-job-text">{text}</div>}
      {image?.base64 && (
        <img
          src={`data:${/^image\/[\w.+-]+$/.test(image.mime) ? image.mime : 'image/png'};base64,${image.base64}`}
          alt={image_alt || 'Generated image'}
        />
      )}
      {saved.verified ? (
        <HintText>
          {`Saved to your site as page #${saved.record?.id ?? ''}. Open Pages to review its current contents and publication status.`}
        </HintText>
      ) : (
        saveButton
      )}
    </>
  )
}
