/*
 * Saves the draft, then asks the service for a 3D model of exactly the saved revision. Before
 * that, `get3dModelRequestBlockReason` decides from the jobs, the brief and the save state whether
 * a request is possible. Its answer controls the status text, the tooltip and whether the button
 * is enabled. The confirmed job goes into the session as `requestedJob`, for other components to
 * use.
 */
import { useState } from 'react'
import { Button, HelpTrigger, Toolbar } from '../../../kit/ui/index.ts'
import { useSaveItemAndReloadList } from '../../items/useSaveItemAndReloadList.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { isCadJobActive, canRequestModelAgain, get3dModelRequestBlockReason } from '../jobs.ts'
import { requestModelGeneration } from '../requests.ts'
import type { ModelJobs } from '../use3dModelJobs.ts'
import { usePrototypeDraft, usePrototypeActions, usePrototypeSaveState } from '../usePrototype.ts'

const RETRY_HINT = 'Check the status below before retrying. Retrying keeps this request’s identity.'

/**
 * Saves the prototype and requests a 3D model of it. If that isn't possible, a text above the
 * button says why.
 */
export function Create3dModelButton({ modelJobs }: { modelJobs: ModelJobs }) {
  const { busy, threadId, model: aiModel } = useStudio()
  const { runExclusive, itemEditor, requestIds, session } = usePrototypeActions()
  const [isSending, setSending] = useState(false)
  const brief = usePrototypeDraft(({ design_brief }) => design_brief)
  const isSaved = usePrototypeSaveState(({ saved }) => saved !== null)
  const hasModel = usePrototypeDraft(({ mesh_file_id }) => Boolean(mesh_file_id))
  const { list: jobs } = modelJobs
  // The first job in the list is treated as the latest. With an empty list this is undefined, and
  // `after` in the request content becomes null.
  const [latestJob] = jobs
  const isCreating = jobs.some(isCadJobActive)
  const isRetry = canRequestModelAgain(latestJob)
  // Null means that a model can be requested. Any text disables the button and is shown to the
  // user as it is.
  const blockReason = get3dModelRequestBlockReason({
    busy,
    brief,
    threadId,
    isSaved,
    jobs,
    areJobsKnown: modelJobs.hasLoaded,
    hasLoadingJobsFailed: modelJobs.error !== null,
    isAvailable: modelJobs.isServiceAvailable,
  })
  const readyMessage = isRetry
    ? 'Ready to retry with your latest saved changes.'
    : 'Ready. Your changes will be saved before generation.'
  const save = useSaveItemAndReloadList(itemEditor)

  async function createModel() {
    await runExclusive(async () => {
      setSending(true)
      // Saving has to come first, because the request contains no prototype data, only the ID and
      // revision that `save` returns. If saving fails, the lines below don't run and no model is
      // requested.
      const { id, revision } = await save()
      const body = {
        workspace_id: id,
        expected_revision: revision,
        thread_id: threadId,
        selected_model: aiModel,
      }
      // Repeating a request with the same content returns the same job. Include the latest job in
      // the content, so that the user can request another model with the same settings.
      const contentForRequestId = { ...body, after: latestJob?.id ?? null }
      // `after` is part of the content for the request ID but not of the body. For example, if the
      // latest job was 12 when one request was made and is 15 now, the content differs even with
      // the same revision, so this counts as a new request. A retry while 15 is still the latest
      // has the same content and keeps its identity.
      const job = await appendAdviceToLostResponseError(
        requestIds.send('prototype model', contentForRequestId, (client_request_id) =>
          requestModelGeneration({ ...body, client_request_id }),
        ),
        RETRY_HINT,
      )
      session.setState({ requestedJob: job })
    })
    // `runExclusive` never throws. Until it has ended, `blockReason` would ask the user to wait.
    setSending(false)
  }

  return (
    <>
      <p role="status">
        {isSending ? 'Sending your model request…' : (blockReason ?? readyMessage)}
      </p>
      <Toolbar>
        <Button
          tone="primary"
          disabled={blockReason !== null}
          title={blockReason ?? undefined}
          onClick={() => void createModel()}
        >
          {getButtonLabel({ isCreating, isRetry, hasModel })}
        </Button>
        <HelpTrigger title="What happens when you create a model">
          <p>
            Quorvin builds the model from the picture you chose and may repair the surface once.
            Other references and notes are for planning only.
          </p>
          <p>
            You can follow the progress here or in the conversation. Depending on your notification
            settings, you may also get an alert or email when it’s done. Each model is a new
            request, so change the picture before you create another one.
          </p>
        </HelpTrigger>
      </Toolbar>
    </>
  )
}

interface ButtonState {
  isCreating: boolean
  isRetry: boolean
  hasModel: boolean
}

/**
 * The order matters, because several flags can be true at once. While a revised model is being
 * created, `isCreating` and `hasModel` both apply, and the label has to show the progress. A
 * possible retry also takes precedence over an existing model.
 */
function getButtonLabel({ isCreating, isRetry, hasModel }: ButtonState): string {
  if (isCreating) return 'Creating model…'
  if (isRetry) return 'Retry model generation'
  return hasModel ? 'Create a revised model' : 'Create model'
}
