/*
 * Keeps the library of document reviews and answers its requests. Full reviews and saved chat
 * answers are rows of the table created here, whereas comparisons are derived from routine runs on
 * each request and never stored in it. Both take the shape of SavedReview, so listing, opening and
 * deleting share the same helpers. The table is filled with samples first, which relies on the
 * stored files and conversations being available. The dashboard section is built from the files'
 * own review data instead.
 */
import { paginate } from '../../world/paging.ts'
import { matchesFilter } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import conversations from '../chat/conversations.ts'
import files from '../files/files.ts'
import dashboard from '../home/dashboard.ts'
import routineResults from '../routines/results.ts'
import routines, { isComparisonRoutine, type RoutineRun } from '../routines/routines.ts'
import { SAMPLE_REVIEWS, type SampleReview } from './librarySample.ts'

export interface SavedReview extends Pick<
  SampleReview,
  'title' | 'status' | 'happened_at' | 'body' | 'error' | 'sample'
> {
  /**
   * Comparisons use the id of their run, so an id identifies a review only together with its kind.
   */
  id: number
  kind: 'review' | 'comparison' | 'chat'
  isOwn: boolean
  documents: { file: number; direction: 'input' | 'output' }[]
  /**
   * Set for answers saved from a conversation, and null for comparisons.
   */
  thread_id: number | null
}

const PAGE_SIZE = 8
const PENDING = /^(in_progress|awaiting_confirmation)$/
/**
 * Maps the status filter of a request to the stored statuses. A saved chat answer counts as
 * completed. A filter that isn't listed here is refused with 422.
 */
const STATES: Record<string, RegExp> = {
  completed: /^(completed|saved)$/,
  pending: PENDING,
  failed: /^failed$/,
  all: /./,
}

/**
 * Endpoints for all reviews of the company's documents: full reviews, comparisons, and answers that
 * were saved from the chat.
 */
export default function documentReviews(world: World): Table<SavedReview> {
  const storedFiles = world.use(files)
  const { getReadableThread, getReadableThreads, getMessages, getSampleThread } =
    world.use(conversations)
  const currentSession = world.use(session)
  const { routines: routineTable, runs } = world.use(routines)
  const reviews = world.table<SavedReview>({
    item: 'review',
    sort: (one, other) => other.happened_at.localeCompare(one.happened_at),
  })
  for (const sample of SAMPLE_REVIEWS) {
    const { inputs = [], outputs = [], isForeign = false, conversation, ...review } = sample
    // Finds stored files by name. A name without a stored file adds no reference, and the
    // references follow the order of the stored files, not of the names.
    const getDocumentReferences = (fileNames: string[], direction: 'input' | 'output') =>
      storedFiles
        .all()
        .filter(({ content }) => fileNames.includes(content.name))
        .map(({ id }) => ({ file: id, direction }))
    const { id, documents } = reviews.add({
      ...review,
      isOwn: !isForeign,
      documents: [
        ...getDocumentReferences(inputs, 'input'),
        ...getDocumentReferences(outputs, 'output'),
      ],
      thread_id: conversation ? getSampleThread(conversation).id : null,
    })
    // A sample file that already carries review data gets the id of its new review, so that the
    // file can link to it. Just the first document of a full review is considered.
    const reviewed = storedFiles.find(documents[0]?.file)
    if (review.kind === 'review' && reviewed?.review)
      storedFiles.change(reviewed.id, { review: { ...reviewed.review, id } })
  }

  // Any role that contains “admin” may also manage the reviews of others.
  const canManage = ({ isOwn }: SavedReview) => isOwn || /admin/.test(currentSession.role ?? '')
  const isReviewPending = ({ status }: SavedReview) => PENDING.test(status)
  const getReviewFiles = ({ documents }: SavedReview) =>
    documents.flatMap(({ file, direction }) => {
      // A review can outlive its files, so references to files that can't be found are left out.
      const found = storedFiles.find(file)
      if (!found) return []
      const { id, title, content } = found
      const { type: mime, size } = content
      return [{ id, name: title || content.name, mime, size, direction, can_manage: true }]
    })
  const toReviewListItem = (review: SavedReview) => {
    const linked = getReviewFiles(review)
    // Samples without a stored file are shown under a generated name, for example “chapel.pdf”.
    const document = storedFiles.find(review.documents[0]?.file)?.content
    return {
      kind: review.kind,
      source_id: review.id,
      title: review.title,
      document_name: document?.name ?? (review.sample && `${review.sample}.pdf`),
      document_mime: document?.type ?? (review.sample && 'application/pdf'),
      status: review.status,
      happened_at: review.happened_at,
      files: linked,
      can_manage: canManage(review),
      pending: isReviewPending(review),
    }
  }
  /** Converts the run of a routine to a document review, if the routine has compared documents. */
  const convertComparisonRunToReview = (run: RoutineRun | undefined): SavedReview | [] => {
    const routine = run && routineTable.find(run.routine_id)
    // The empty array lets flatMap and flat drop this run. Runs of other routines and deleted
    // comparisons disappear from the library this way.
    if (!routine || !isComparisonRoutine(routine) || run.deleted_at) return []
    return {
      id: run.id,
      kind: 'comparison',
      title: run.title ?? routine.name,
      status: STATUS_OF_RUN[run.status] ?? 'failed',
      happened_at: run.started_at,
      isOwn: routine.owner_id === currentSession.user.id,
      documents: run.comparison?.documents ?? [],
      thread_id: null,
    }
  }
  // The table's own sorting doesn't cover the comparisons, so the merged list is sorted again,
  // newest first.
  const getAllReviews = () =>
    [...reviews.all(), ...runs.all().flatMap(convertComparisonRunToReview)].toSorted((one, other) =>
      other.happened_at.localeCompare(one.happened_at),
    )
  const getReview = (kind: string, id: string) => {
    // Flattening turns an empty array into undefined, which then fails the check of the kind. That
    // check also rejects the id of a chat answer if it is requested as a full review.
    const [review] = [
      kind === 'comparison' ? convertComparisonRunToReview(runs.find(id)) : reviews.get(id),
    ].flat()
    if (review?.kind !== kind) throw refuse(404, 'This review no longer exists.')
    return review
  }

  world.on('GET /api/document-review-library', ({ query }) => {
    const kind = query.get('kind')
    const state = STATES[query.get('status') ?? '']
    const search = query.get('q')
    // An empty search is valid and matches everything, but the parameter has to be present.
    if (!kind || !state || search === null || !query.has('page'))
      throw refuse(422, 'Ask for a kind, a status, a search and a page.')
    const words = search.trim().toLowerCase()
    const matches = getAllReviews()
      .filter((review) => matchesFilter(query, 'kind', review.kind) && state.test(review.status))
      .map(toReviewListItem)
      .filter((item) => `${item.title} ${item.document_name}`.toLowerCase().includes(words))
    // Paging comes after all filters, so that a page isn't shortened by items that don't match.
    const { rows, pagination } = paginate(matches, query, PAGE_SIZE)
    return {
      items: rows,
      ...pagination,
      can_review: currentSession.role !== 'client',
      can_compare: currentSession.role !== 'client',
    }
  })

  world.on('GET /api/document-review-library/comparison/:id', ({ params }) => {
    const review = getReview('comparison', params.id)
    return {
      kind: 'comparison',
      result: world.use(routineResults).toResultResponse(runs.get(review.id)),
      run_id: review.id,
      files: getReviewFiles(review).map(({ direction, ...file }) => ({
        ...file,
        relationship: direction === 'input' ? 'Compared document' : 'Target document',
      })),
    }
  })
  world.on('GET /api/document-review-library/chat/:id', ({ params }) => {
    const review = getReview('chat', params.id)
    const { title, body = '', error, thread_id } = review
    return { title, body, error, thread_id, files: getReviewFiles(review) }
  })

  // Messages without text are left out, because there would be nothing to save.
  const findAssistantMessages = (threadId: number) =>
    getMessages(threadId).filter(({ role, message }) => role === 'assistant' && message)
  world.on('GET /api/document-review-library/chat-candidates/:thread', ({ params }) => {
    const { id } = getReadableThread(params.thread)
    // Files are recognized by markers in the text of any message, whoever wrote it: “#FILE_ID:12#”
    // yields 12. The set below removes repeated ids, and files that no longer exist are dropped.
    const attached = getMessages(id).flatMap(({ message }) =>
      [...message.matchAll(/#FILE_ID:(\d+)#/g)].map(([, file]) => Number(file)),
    )
    return {
      messages: findAssistantMessages(id).map(({ id: answer, created_at, message }) => ({
        id: answer,
        created_at,
        message,
      })),
      files: [...new Set(attached)]
        .flatMap((file) => storedFiles.find(file) ?? [])
        .map((file) => ({ id: file.id, original_name: file.content.name })),
      coverage: 'These are the saved answers in this conversation and the files attached to it.',
    }
  })
  world.on('POST /api/document-review-library/chat', ({ json }) => {
    const { message_id, title, file_ids } = json<{
      message_id: number
      title: string
      file_ids: number[]
    }>()
    // Searching just the readable conversations means that the id of a message in any other one is
    // refused like an unknown id.
    const [answer] = getReadableThreads().flatMap(({ id }) =>
      findAssistantMessages(id)
        .filter((message) => message.id === message_id)
        .map(({ message }) => ({ thread_id: id, body: message })),
    )
    if (!answer) throw refuse(422, 'Choose a saved answer.')
    if (!title?.trim() || title.length > 190)
      throw refuse(422, 'Give the review a name of up to 190 characters.')
    // The answer contributes thread_id and body, so the review has its own text and doesn't look
    // the message up again.
    const { id } = reviews.add({
      kind: 'chat',
      title,
      status: 'saved',
      happened_at: new Date().toISOString(),
      ...answer,
      isOwn: true,
      documents: (file_ids ?? []).map((file) => ({
        file: storedFiles.get(file).id,
        direction: 'input',
      })),
    })
    return { id }
  })

  world.on('DELETE /api/document-review-library/:kind/:id', ({ params }) => {
    // The order decides which error is reported: a missing review first, then missing permission,
    // then a review that is still running.
    const review = getReview(params.kind, params.id)
    if (!canManage(review)) throw refuse(403, 'Only the owner can delete this review.')
    if (isReviewPending(review)) throw refuse(409, 'This review is still running.')
    // A comparison is part of a routine's run, so the run is kept and marked as deleted, which
    // hides it from the library. Other reviews are removed from the table.
    if (review.kind === 'comparison')
      runs.change(review.id, { deleted_at: new Date().toISOString() })
    else reviews.remove(review.id)
    return { status: 'deleted' }
  })

  world.use(dashboard).registerSection('document_intelligence', () => {
    const isTeam = currentSession.role !== 'client'
    return {
      reviews: storedFiles
        .all()
        .flatMap(({ review, title, content, created_at }) =>
          review ? [{ ...review, name: title ?? content.name, reviewed_at: created_at }] : [],
        ),
      actions: { full_review: isTeam, compare: isTeam },
    }
  })
  // Code that uses this table sees full reviews and chat answers, but no comparisons.
  return reviews
}

/**
 * Any status that isn't listed here is shown as “failed”.
 */
const STATUS_OF_RUN: Partial<Record<RoutineRun['status'], string>> = {
  queued: 'in_progress',
  running: 'in_progress',
  planning_complete: 'awaiting_confirmation',
  success: 'completed',
}
