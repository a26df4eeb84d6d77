/*
 * Loads one review and keeps its cached record current in two ways: it reloads every two seconds
 * while synthesis or annotation is pending, and it patches the record locally after a request
 * succeeds. Reruns, annotations and drafts go through an action runner each, so their busy and
 * error states stay separate. Changes to a finding bypass the runners and report failure to their
 * caller.
 */
import { useActionRunner, useLoad, usePoll, useStableCallback } from '../../kit/data/index.ts'
import { runAfterTyping } from '../../kit/ui/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { useDraftedNotice } from '../notices/useDraftedNotice.ts'
import { useSecondOpinion } from '../opinions/useSecondOpinion.ts'
import {
  annotateDocument,
  generateFinalDraft,
  loadReview,
  rerunSynthesis,
  saveReplacementClause,
  setFindingResolved,
} from './requests.ts'
import {
  isAnnotationInProgress,
  isReviewSynthesisPending,
  type DocumentReview,
  type Id,
  type ReviewFinding,
} from './review.ts'

export type ReviewState = ReturnType<typeof useDocumentReview>

interface ReviewOptions {
  /** Inserts a text into the composer. */
  setPendingInput?: ((text: string) => void) | undefined
  onClose: () => void
}

const POLL_MS = 2000

/**
 * Loads a review, and returns the user's actions and the progress of pending work, such as a second
 * opinion. The review itself is in `load.data`.
 */
export function useDocumentReview(id: Id, { setPendingInput, onClose }: ReviewOptions) {
  // The id is part of the load key, and the loader also receives the review that is already shown.
  const load = useLoad(['document-review-results', id], (signal, shown?: DocumentReview) =>
    loadReview(id, signal, shown),
  )
  const { data, setData, reload } = load
  const rerunAction = useActionRunner()
  const annotationAction = useActionRunner()
  const draftAction = useActionRunner()
  const secondOpinion = useSecondOpinion(id, reload)
  const notice = useDraftedNotice(id, data?.findings ?? [])

  // Before the first load data is undefined, so neither poll runs. The two conditions are
  // independent: one kind of work can finish while the other keeps polling.
  usePoll(reload, {
    everyMs: POLL_MS,
    enabled: data !== undefined && isReviewSynthesisPending(data),
  })
  usePoll(reload, {
    everyMs: POLL_MS,
    enabled: data !== undefined && isAnnotationInProgress(data.annotation),
  })

  // Replaces one finding and keeps the identity of the others. An id that isn't in the list leaves
  // every finding as it was.
  const changeFinding = (findingId: Id, changes: Partial<ReviewFinding>) =>
    setData((review) => ({
      ...review,
      findings: review.findings.map((finding) =>
        finding.id === findingId ? { ...finding, ...changes } : finding,
      ),
    }))

  return {
    id,
    load,

    rerunAction,
    rerunSynthesis() {
      return rerunAction.run('rerun', data?.name, async () => {
        await rerunSynthesis(id)
        // Runs only if the request succeeded. The local queued state bridges the time until a
        // reload brings the service's own state, and the old count of dropped findings is cleared.
        setData((review) => ({ ...review, synthesis: { state: 'queued', dropped: 0 } }))
      })
    },

    annotationAction,
    requestAnnotation() {
      return annotationAction.run('annotate', data?.name, async () => {
        // The second argument is true only if the last annotation failed. An unloaded review
        // counts as not failed.
        const { isDone, pdf } = await annotateDocument(id, data?.annotation.state === 'failed')
        // The old annotation is taken out of the review so that its PDF can be kept when the
        // response brings none.
        setData(({ annotation, ...review }) => ({
          ...review,
          annotation: {
            enabled: true,
            state: isDone ? 'done' : 'queued',
            message: '',
            pdf: pdf ?? annotation.pdf,
          },
        }))
      })
    },

    /**
     * `toggleResolved` and `saveReplacement` reject if they fail, so that the finding's card can
     * show the error.
     */
    toggleResolved: useStableCallback(async ({ id: findingId, resolved }: ReviewFinding) => {
      // Sends the opposite of the state in the finding that was passed in. If the request rejects,
      // the next line is skipped and the shown finding stays unchanged.
      await setFindingResolved(id, findingId, !resolved)
      changeFinding(findingId, { resolved: !resolved })
    }),
    saveReplacement: useStableCallback(async (findingId: Id, text: string) => {
      // Saving a replacement also marks the finding as resolved in the local record.
      await saveReplacementClause(id, findingId, text)
      changeFinding(findingId, { resolved: true, ownText: text })
    }),

    draftAction,
    generateFinalDraft() {
      return draftAction.run('draft', data?.name, async () => {
        const { prompt, source_file_id, document_name } = await generateFinalDraft(id)
        // Wait until the user pauses typing. Otherwise, the rest of their text would end up in the
        // inserted prompt.
        if (setPendingInput) return runAfterTyping(() => setPendingInput(prompt))
        // Reached only without a composer callback. The prompt then travels as an app event and
        // the panel closes, whereas the branch above returns early and leaves the panel open.
        emitAppEvent('qv:chat-prefill', {
          prompt,
          attachFileId: source_file_id,
          documentName: document_name,
          submitImmediately: false,
        })
        onClose()
      })
    },

    ...secondOpinion,
    ...notice,
  }
}
