/*
 * Renders a card for one generated draft: its progress while the job runs, then a preview with a
 * button that imports it into the site. The draft is loaded by job ID through `useGeneratedDraft`,
 * and the heading and preview are drawn from that record. Saving goes through the shared `action`
 * runner, which supplies the busy state and the error text under the card. After the import, the
 * card finishes the draft in `generation`, informs the section and starts a refresh of the
 * connection's data.
 */
import { useEffect, useRef, type ReactNode } from 'react'
import { useRunWithAlertAfterLeaving } from '../../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  HintText,
  Notice,
  RecordOrStatus,
  ActionError,
  Spinner,
} from '../../../../kit/ui/index.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import { htmlToText } from '../editor/html.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { getGeneratedContentTypeLabel, type GeneratedDraft } from './generatedDrafts.ts'
import type { JobId } from './unfinishedDrafts.ts'
import type { Generation } from './useDraftGeneration.ts'
import { useGeneratedDraft } from './useGeneratedDraft.ts'

interface GeneratedDraftCardProps extends SectionProps {
  jobId: JobId
  generation: Generation
  /**
   * Called after the draft was saved to the site, but only if it has the content type that this
   * section lists.
   */
  onDraftSaved?: (() => void) | undefined
}

/** Shows the progress of a draft until it is saved to the site. */
export function GeneratedDraftCard(props: GeneratedDraftCardProps) {
  const { connection, action, toast, jobId, generation, onDraftSaved } = props
  const { load, isRunning } = useGeneratedDraft(props)
  const card = useRef<HTMLElement>(null)
  // This also runs when the user opens the same draft again.
  useEffect(() => expandAncestorsAndScroll(card.current), [generation.displayedDraft])
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  // The job ID is part of the name, so the busy state and the error belong to this draft. `run`,
  // `isBusy` and `getError` have to use the same name.
  const saveActionName = `import ${jobId}`
  const saveDraftToSite = (draft: GeneratedDraft) =>
    action.run(saveActionName, async () => {
      // The steps below wait for the import, so the draft isn't finished and no success message
      // appears before the site has answered.
      await runWithAlertAfterLeaving(getDraftTitle(draft), () =>
        connection.create('import', { job_id: jobId }, ignoreResponseData),
      )
      generation.finishDraft(jobId)
      toast('Saved to your site as an editable draft. Images are in Media.')
      // A draft without a kind counts as the section's own. With `generation.kind` 'blog', a draft
      // of kind 'event' is saved too, but the callback is skipped because the section's list
      // wouldn't contain it.
      if (!draft.kind || draft.kind === generation.kind) onDraftSaved?.()
      // Not awaited, so the save button doesn't stay busy while other data reloads.
      void connection.refreshes.run()
    })
  return (
    <section
      ref={card}
      className="qv-site-job qv-shape-container"
      role="status"
      aria-label="Generated draft"
    >
      <RecordOrStatus loadState={load}>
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
      </RecordOrStatus>
      <ActionError>{action.getError(saveActionName)}</ActionError>
    </section>
  )
}

/**
 * Used for the heading and as the label of the alert. An empty title falls back to a general text.
 */
const getDraftTitle = ({ result }: GeneratedDraft) => result.title || 'Generated content'

interface GeneratedDraftContentProps {
  draft: GeneratedDraft
  /** Saves the draft to the site. Hidden if this was already done. */
  saveButton: ReactNode
}

/**
 * Shows the text, the image and either the save button or a note that the draft is already on the
 * site. The image's MIME type goes into the data URL only if it is a plain `image/…` type:
 * 'image/webp' is kept, while 'text/html' is replaced by 'image/png'.
 */
function GeneratedDraftContent({ draft, saveButton }: GeneratedDraftContentProps) {
  const { content_html, description_html, image, image_alt, _draft_import: saved } = draft.result
  // The description is used only if the content is empty. The result is rendered as plain text,
  // not as markup.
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
