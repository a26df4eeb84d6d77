/*
 * Follows one generation job by polling its record and shows its state, its error and, once
 * completed, its result. The card also reports to `generation` whether the job may still be
 * running, which depends on the loaded record and on whether polling was given up. Saving imports
 * the job into the site, ends it in `generation`, informs the section if the kind matches, and
 * refreshes the connection's data.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useRunWithAlert, usePoll, useRecord } from '../../../../kit/data/index.ts'
import {
  bringIntoView,
  Button,
  Hint,
  Notice,
  RecordStates,
  Refusal,
  Spinner,
} from '../../../../kit/ui/index.ts'
import { htmlToText } from '../editor/html.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { isJobRunning, kindWord, readJob, type SiteJob } from './jobs.ts'
import type { Generation } from './useGeneration.ts'

interface JobCardProps extends SectionProps {
  jobId: string | number
  generation: Generation
  /** Called when a draft of the section's own kind was saved to the site. */
  onKept?: (() => void) | undefined
}

/**
 * Pause between two polls, in milliseconds.
 */
const ASK_MS = 2500

/** Shows the progress of a draft until it is saved to the site. */
export function JobCard(props: JobCardProps) {
  const { site, connection, action, toast, jobId, generation, onKept } = props
  // The key contains the site and the job, so records of different sites or jobs don't get mixed
  // up.
  const load = useRecord(['hosted-job', site.id, jobId], (signal) =>
    connection.read('job', readJob, { job_id: jobId }, signal),
  )
  // True after polling has reported the connection as lost, until a later reload succeeds.
  const [isCutOff, setCutOff] = useState(false)
  const isRunning = load.data !== undefined && isJobRunning(load.data)
  // Polls while the job runs, and also after a failed load, so that a temporary error doesn't stop
  // the progress display. A record that is lost isn't asked for again.
  usePoll(
    async () => {
      // `reload` reports a failure through its result. Throwing turns that into a failed poll, and
      // `setCutOff(false)` is skipped.
      if (!(await load.reload())) throw new Error('No answer')
      setCutOff(false)
    },
    {
      everyMs: ASK_MS,
      when: isRunning || (load.error !== null && !load.isLost),
      onLost: () => setCutOff(true),
    },
  )
  // An effect event calls the latest `setAtWork` without making it a dependency, so a new function
  // on a render doesn't run the effect below again.
  const tellWork = useEffectEvent(generation.setAtWork)
  // As long as the state is unknown, assume that the draft is still being generated. Otherwise, the
  // user could generate it twice.
  const mayRun = !isCutOff && !load.isLost && (isRunning || load.data === undefined)
  // `generation.job` is a dependency so that the state is reported again when another job is
  // shown, even if `mayRun` has the same value. For example, it is true before the first answer
  // and false once a loaded job has stopped running.
  useEffect(() => tellWork(mayRun), [mayRun, generation.job])
  const card = useRef<HTMLElement>(null)
  useEffect(() => bringIntoView(card.current), [generation.job])
  const runWithAlert = useRunWithAlert()
  // Ties the busy state and the error message to this job.
  const name = `import ${jobId}`
  const keep = (job: SiteJob) =>
    action.run(name, async () => {
      // Everything below depends on the import having finished, so the job isn't ended early.
      await runWithAlert(titleOf(job), () =>
        connection.add('import', { job_id: jobId }, () => true),
      )
      generation.end(jobId)
      toast('Saved to your site as an editable draft. Images are in Media.')
      // A job without a kind is treated as one of the section's kind. If the kinds differ, for
      // example 'event' in a 'blog' section, the job is saved without calling `onKept`.
      if (!job.kind || job.kind === generation.kind) onKept?.()
      void connection.refreshes.run()
    })
  return (
    <section
      ref={card}
      className="qv-site-job qv-shape-container"
      role="status"
      aria-label="Generated draft"
    >
      <RecordStates load={load}>
        {(job) => (
          <>
            <h3>
              {isRunning && <Spinner />}
              {[titleOf(job), kindWord(job.kind || generation.kind), job.state].join(' · ')}
            </h3>
            {job.error && <Notice tone="error">{job.error}</Notice>}
            {job.state === 'completed' && (
              <Result
                job={job}
                button={
                  <Button
                    size="small"
                    icon="save"
                    busy={action.isBusy(name)}
                    disabled={action.busy}
                    onClick={() => void keep(job)}
                  >
                    Save to site as draft
                  </Button>
                }
              />
            )}
          </>
        )}
      </RecordStates>
      <Refusal>{action.errorOf(name)}</Refusal>
    </section>
  )
}

const titleOf = ({ result }: SiteJob) => result.title || 'Generated content'

/**
 * Previews a completed job. `button` is replaced by a hint once the import is marked as verified,
 * so the same job isn't offered for saving again.
 */
function Result({ job, button }: { job: SiteJob; button: React.ReactNode }) {
  const { content_html, description_html, image, image_alt, _draft_import: saved } = job.result
  // Prefers the content over the description. If both give no text, the text block is left out.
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
        <Hint>
          {`Saved to your site as page #${saved.record?.id ?? ''}. Open Pages to review its current contents and publication status.`}
        </Hint>
      ) : (
        button
      )}
    </>
  )
}
