import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner, useLoad, usePoll, useStableCallback } from '../../kit/data/index.ts'
import { runAfterTyping } from '../../kit/ui/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { askAiReviewers, PROGRESS_MS } from './askAiReviewers.ts'
import {
  annotateDocument,
  generateReviewNotice,
  generateFinalDraft,
  loadReviewerProgress,
  loadReview,
  rerunSynthesis,
  saveReplacementClause,
  setFindingResolved,
  type DraftedNotice,
} from './requests.ts'
import {
  isAnnotationInProgress,
  isReviewSynthesisPending,
  type DocumentReview,
  type DoubleCheckReviewer,
  type Id,
  type ReviewFinding,
} from './review.ts'

export type ReviewActions = ReturnType<typeof useDocumentReview>

interface ReviewOptions {
  /** Inserts a text into the composer. */
  setPendingInput?: ((text: string) => void) | undefined
  onClose: () => void
}

/**
 * A pending second opinion: its reviewers, and a promise that resolves when all of them have
 * finished.
 */
interface SecondOpinion {
  reviewers: readonly DoubleCheckReviewer[]
  completion: Promise<unknown>
}

/**
 * Pending second opinions and notices, by review. They are slow and expensive, so they continue
 * when the review is closed. When it reopens, it waits for them again.
 */
const pendingOpinions = new Map<Id, SecondOpinion>()
/** Also contains drafted notices until the user closes them, so that they are shown again. */
const pendingNotices = new Map<Id, Promise<DraftedNotice>>()

const POLL_MS = 2000

/**
 * Loads a review, and returns the user's actions and the progress of pending work, such as a second
 * opinion. The review itself is in `load.data`.
 */
export function useDocumentReview(id: Id, { setPendingInput, onClose }: ReviewOptions) {
  const load = useLoad(['document-review-results', id], (signal, shown?: DocumentReview) =>
    loadReview(id, signal, shown),
  )
  const { data, setData, reload } = load
  const rerunAction = useActionRunner()
  const annotationAction = useActionRunner()
  const noticeAction = useActionRunner()
  const draftAction = useActionRunner()
  const opinionAction = useActionRunner()
  const [draftedNotice, setDraftedNotice] = useState<DraftedNotice | null>(null)
  const [reviewers, setReviewers] = useState<readonly DoubleCheckReviewer[]>([])

  usePoll(reload, {
    everyMs: POLL_MS,
    enabled: data !== undefined && isReviewSynthesisPending(data),
  })
  usePoll(reload, {
    everyMs: POLL_MS,
    enabled: data !== undefined && isAnnotationInProgress(data.annotation),
  })
  usePoll(
    async (signal) => {
      const progress = await loadReviewerProgress(id, signal)
      if (progress && !signal.aborted) setReviewers(progress)
    },
    { everyMs: PROGRESS_MS, enabled: opinionAction.busy },
  )

  const changeFinding = (findingId: Id, changes: Partial<ReviewFinding>) =>
    setData((review) => ({
      ...review,
      findings: review.findings.map((finding) =>
        finding.id === findingId ? { ...finding, ...changes } : finding,
      ),
    }))

  const isShown = useRef(false)
  /**
   * Waits for a pending second opinion or drafted notice. If it fails while the review is closed,
   * it stays in `pendingWork`, so that the user sees the error when they open the review again.
   */
  async function waitAndKeepUnseenFailure<Result>(
    work: Promise<Result>,
    pendingWork: Map<Id, unknown>,
  ): Promise<Result> {
    try {
      return await work
    } catch (failure) {
      if (isShown.current) pendingWork.delete(id)
      throw failure
    }
  }
  const showSecondOpinionWhenReady = ({ reviewers: pendingReviewers, completion }: SecondOpinion) =>
    opinionAction.run('check', async () => {
      setReviewers(pendingReviewers)
      await waitAndKeepUnseenFailure(completion, pendingOpinions)
      pendingOpinions.delete(id)
      await reload()
    })
  const showDraftedNoticeWhenReady = (noticePromise: Promise<DraftedNotice>) =>
    noticeAction.run('notice', async () => {
      setDraftedNotice(null)
      setDraftedNotice(await waitAndKeepUnseenFailure(noticePromise, pendingNotices))
    })
  const resumePendingRequests = useEffectEvent(() => {
    const opinion = pendingOpinions.get(id)
    if (opinion) void showSecondOpinionWhenReady(opinion)
    const noticePromise = pendingNotices.get(id)
    if (noticePromise) void showDraftedNoticeWhenReady(noticePromise)
  })
  useEffect(() => {
    isShown.current = true
    resumePendingRequests()
    return () => {
      isShown.current = false
    }
  }, [])

  return {
    id,
    load,

    rerunAction,
    rerunSynthesis() {
      return rerunAction.run('rerun', data?.name, async () => {
        await rerunSynthesis(id)
        setData((review) => ({ ...review, synthesis: { state: 'queued', dropped: 0 } }))
      })
    },

    annotationAction,
    requestAnnotation() {
      return annotationAction.run('annotate', data?.name, async () => {
        const { isDone, pdf } = await annotateDocument(id, data?.annotation.state === 'failed')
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
      await setFindingResolved(id, findingId, !resolved)
      changeFinding(findingId, { resolved: !resolved })
    }),
    saveReplacement: useStableCallback(async (findingId: Id, text: string) => {
      await saveReplacementClause(id, findingId, text)
      changeFinding(findingId, { resolved: true, ownText: text })
    }),

    noticeAction,
    /** The last notice that was drafted. */
    draftedNotice,
    generateNotice(type: string) {
      const noticePromise = generateReviewNotice(id, type, data?.findings ?? [])
      pendingNotices.set(id, noticePromise)
      return showDraftedNoticeWhenReady(noticePromise)
    },
    clearNotice() {
      pendingNotices.delete(id)
      setDraftedNotice(null)
    },

    draftAction,
    generateFinalDraft() {
      return draftAction.run('draft', data?.name, async () => {
        const { prompt, source_file_id, document_name } = await generateFinalDraft(id)
        // Wait until the user pauses typing. Otherwise, the rest of their text would end up in the
        // inserted prompt.
        if (setPendingInput) return runAfterTyping(() => setPendingInput(prompt))
        emitAppEvent('qv:chat-prefill', {
          prompt,
          attachFileId: source_file_id,
          documentName: document_name,
          submitImmediately: false,
        })
        onClose()
      })
    },

    opinionAction,
    /** The AI models that were asked for a second opinion, each with the status of its review. */
    reviewers,
    runDoubleCheck(models: readonly { id: string; label: string }[]) {
      const opinion = {
        reviewers: models.map((model) => ({ id: model.id, name: model.label, status: '' })),
        completion: askAiReviewers(
          id,
          models.map((model) => model.id),
        ),
      }
      pendingOpinions.set(id, opinion)
      return showSecondOpinionWhenReady(opinion)
    },
  }
}
