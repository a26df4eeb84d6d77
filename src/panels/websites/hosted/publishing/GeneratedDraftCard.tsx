import { useEffect, useEffectEvent, useRef, useState } from 'react'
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
import { htmlToText } from '../editor/html.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { isSiteJobActive, getGeneratedContentTypeLabel, readJob, type SiteJob } from './jobs.ts'
import type { Generation } from './useDraftGeneration.ts'

interface JobCardProps extends SectionProps {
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
export function GeneratedDraftCard(props: JobCardProps) {
  const { site, connection, action, toast, jobId, generation, onDraftSaved } = props
  const load = useLoadRecord(['hosted-job', site.id, jobId], (signal) =>
    connection.read('job', readJob, { job_id: jobId }, signal),
  )
  const [hasLostConnection, setLostConnection] = useState(false)
  const isRunning = load.data !== undefined && isSiteJobActive(load.data)
  usePoll(
    async () => {
      if (!(await load.reload())) throw new Error('No answer')
      setLostConnection(false)
    },
    {
      everyMs: POLL_MS,
      enabled: isRunning || (load.error !== null && !load.isLost),
      onConnectionLost: () => setLostConnection(true),
    },
  )
  const reportGenerating = useEffectEvent(generation.setGenerating)
  // As long as the state is unknown, assume that the draft is still being generated. Otherwise, the
  // user could generate it twice.
  const mightBeRunning =
    !hasLostConnection && !load.isLost && (isRunning || load.data === undefined)
  useEffect(() => reportGenerating(mightBeRunning), [mightBeRunning, generation.job])
  const card = useRef<HTMLElement>(null)
  useEffect(() => expandAncestorsAndScroll(card.current), [generation.job])
  const runWithAlert = useRunWithAlertAfterLeaving()
  const name = `import ${jobId}`
  const saveDraftToSite = (job: SiteJob) =>
    action.run(name, async () => {
      await runWithAlert(getDraftTitle(job), () =>
        connection.add('import', { job_id: jobId }, () => true),
      )
      generation.finishDraft(jobId)
      toast('Saved to your site as an editable draft. Images are in Media.')
      if (!job.kind || job.kind === generation.kind) onDraftSaved?.()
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
        {(job) => (
          <>
            <h3>
              {isRunning && <Spinner />}
              {[
                getDraftTitle(job),
                getGeneratedContentTypeLabel(job.kind || generation.kind),
                job.state,
              ].join(' · ')}
            </h3>
            {job.error && <Notice tone="error">{job.error}</Notice>}
            {job.state === 'completed' && (
              <GeneratedDraftContent
                job={job}
                button={
                  <Button
                    size="small"
                    icon="save"
                    busy={action.isBusy(name)}
                    disabled={action.busy}
                    onClick={() => void saveDraftToSite(job)}
                  >
                    Save to site as draft
                  </Button>
                }
              />
            )}
          </>
        )}
      </RecordStates>
      <ActionError>{action.getError(name)}</ActionError>
    </section>
  )
}

const getDraftTitle = ({ result }: SiteJob) => result.title || 'Generated content'

function GeneratedDraftContent({ job, button }: { job: SiteJob; button: React.ReactNode }) {
  const { content_html, description_html, image, image_alt, _draft_import: saved } = job.result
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
        button
      )}
    </>
  )
}
