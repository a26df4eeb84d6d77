/*
 * Builds the results of a saved document review on first access and keeps them in memory, where
 * the review endpoints read and change them. The document is read into a paper with text and
 * pages, concerns are located in that text, and each becomes a finding with room for a decision
 * and opinions. Two timed jobs move a review along: synthesis, which hides the findings while it
 * runs, and the drawing of revision clouds, which must end before the clouded PDF can be fetched.
 * Requests for the same review share one mutable results object, so a decision made in one request
 * shows in the next.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { getBoxesOfTextRange } from '../../company/boxes.ts'
import {
  renderDocumentPages,
  renderPageSvg,
  layOutTextPages,
  getWordBoxes,
  type Paper,
} from '../../company/paper.ts'
import { createPdf } from '../../company/pdf.ts'
import { renderPdfPages } from '../../company/printed.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { createDownloadResponse } from '../../world/download.ts'
import type { Job } from '../../world/job.ts'
import { refuse, type World } from '../../world/world.ts'
import models from '../chat/models.ts'
import files from '../files/files.ts'
import {
  getLongSampleDocument,
  toConcernHighlights,
  COLORS,
  findContractConcerns,
  locateQuotes,
  type LocatedConcern,
} from './findings.ts'
import documentReviews, { type SavedReview } from './library.ts'
import { ADVISORIES, NOTICES, SUBCONTRACT, SUBCONTRACT_CONCERNS } from './subcontract.ts'

interface Opinion {
  id: number
  verdict: 'agree' | 'agree_with_caveat' | 'disagree' | 'no_comment'
  reviewer_model: string
  reviewer_display: string
  severity_adjusted_to?: string
  commentary?: string
  alternative_action?: string
}

/**
 * A located concern plus what users and reviewers add to it. The inherited start and end are null
 * if the quote has no place in the document's text. Decisions and opinions live only in this
 * object; the saved review doesn't hold them.
 */
interface Finding extends LocatedConcern {
  id: number
  resolved: 0 | 1
  userReplacement: string | null
  opinions: Opinion[]
}

interface Results {
  mime: string
  paper: Paper
  findings: Finding[]
  /**
   * Whether no text could be read in the reviewed document. An empty list of findings then doesn't
   * mean that the document is fine.
   */
  hasFailed: boolean
  /** The job that combines the findings of all reviewers. Null if it isn't running. */
  synthesis: Job | null
  /**
   * True once the first synthesis of an in-progress review has ended. The review response then
   * leaves out the last finding until a rerun of the synthesis sets this back to false.
   */
  isPartial: boolean
  /**
   * The job is set only while clouds are being drawn. Once isDone is true it stays true, and the
   * clouded PDF can be fetched.
   */
  annotation: { job: Job | null; isDone: boolean }
  /**
   * Null until a double-check has finished.
   */
  consensus: object | null
  reviewers: { id: number; model: string; model_display: string; status: string }[]
}

const SYNTHESIS_MS = 5000
const CLOUDS_MS = 4000
const REVIEWER_MS = 2000
const PDF = 'application/pdf'

/**
 * Endpoints for the findings of full document reviews, and for the user's decisions about each
 * finding.
 */
export default function reviewResults(world: World) {
  const reviews = world.use(documentReviews)
  const storedFiles = world.use(files)
  const { getModelLabel } = world.use(models)
  // Holds promises rather than finished results, so that requests arriving while a document is
  // still being read wait for the same work. Otherwise each would create its own findings with
  // different ids and its own jobs.
  const resultsByReview = new Map<number, Promise<Results>>()

  // The library also stores entries of other kinds. Their ids get the same 404 here, so the
  // endpoints below can rely on having a real review.
  const getExistingReview = (id: string): SavedReview => {
    const review = reviews.get(id)
    if (review.kind !== 'review') throw refuse(404, 'This review no longer exists.')
    return review
  }
  const getOrCreateReviewResults = (review: SavedReview) => {
    const results = resultsByReview.get(review.id) ?? createReviewResults(review)
    // Stored before anything is awaited, which leaves no gap in which a second request could start
    // another build.
    resultsByReview.set(review.id, results)
    return results
  }
  const getReviewResultsById = (id: string) => getOrCreateReviewResults(getExistingReview(id))

  async function createReviewResults(review: SavedReview): Promise<Results> {
    const { paper, mime, found } = await readDocumentAndFindConcerns(review)
    // Text that consists only of whitespace counts as unreadable, as does a missing file, for
    // which the text is empty.
    const hasFailed = review.status === 'failed' || !paper.text.trim()
    if (hasFailed) reviews.change(review.id, { status: 'failed' })
    const results: Results = {
      mime,
      paper,
      findings: found.map((concern) => ({
        ...concern,
        id: world.nextId(),
        resolved: 0,
        userReplacement: null,
        opinions: concern.isDisputed ? [createDisputeOpinion()] : [],
      })),
      hasFailed,
      synthesis: null,
      isPartial: false,
      annotation: { job: null, isDone: review.sample === 'subcontract' },
      consensus: null,
      reviewers: [],
    }
    // Only a review that is still in progress goes through synthesis. Its clouds start when that
    // job ends, while other reviews start theirs at once.
    if (review.status === 'in_progress')
      results.synthesis = world.job(SYNTHESIS_MS, () => {
        results.synthesis = null
        results.isPartial = true
        reviews.change(review.id, { status: 'completed' })
        startPdfAnnotation(results)
      })
    else startPdfAnnotation(results)
    return results
  }

  // Does nothing for other file types, unreadable documents and finished clouds. The assignment
  // with ??= keeps a running job, so repeated calls don't start a second one. The sample
  // subcontract begins with isDone set and therefore never gets a job.
  function startPdfAnnotation({ mime, hasFailed, annotation }: Results) {
    if (mime !== PDF || hasFailed || annotation.isDone) return
    annotation.job ??= world.job(CLOUDS_MS, () => {
      annotation.job = null
      annotation.isDone = true
    })
  }

  // The two samples bring their own text and count as PDFs. For other reviews, only the first
  // document is read.
  async function readDocumentAndFindConcerns({ sample, documents }: SavedReview) {
    if (sample === 'subcontract') {
      const paper = layOutTextPages(SUBCONTRACT)
      return { paper, mime: PDF, found: locateQuotes(paper.text, SUBCONTRACT_CONCERNS) }
    }
    if (sample === 'chapel') {
      const paper = getLongSampleDocument()
      return { paper, mime: PDF, found: findContractConcerns(paper.text, 200) }
    }
    const file = storedFiles.find(documents[0]?.file)?.content
    const mime = file?.type ?? ''
    // A PDF is first rendered as printed pages. If that gives nothing, its extracted text is laid
    // out as pages instead. Other formats keep their text but get an empty list of pages, so they
    // have no page pictures and no word boxes.
    const printed = file && mime === PDF ? await renderPdfPages(file) : null
    const text = file && !printed ? await extractFileText(file) : ''
    const paper = printed ?? (mime === PDF ? layOutTextPages(text) : { text, pages: [] })
    return { paper, mime, found: findContractConcerns(paper.text) }
  }

  const createDisputeOpinion = (): Opinion => ({
    id: world.nextId(),
    verdict: 'disagree',
    reviewer_model: 'deep',
    reviewer_display: getModelLabel('deep'),
    severity_adjusted_to: 'medium',
    commentary: 'State law already limits this liability.',
    alternative_action: 'Name the statute in the clause.',
  })

  // Assembles the whole state of a review for the client. Nothing is changed here apart from
  // building the results on first access, so the client can repeat the request to follow the
  // running jobs.
  async function createReviewResponse(review: SavedReview) {
    const results = await getOrCreateReviewResults(review)
    const { paper, mime, hasFailed, synthesis, isPartial, annotation, consensus } = results
    // An end of -1 drops the last finding, and undefined keeps them all. With 14 findings, a
    // partial review returns 13 and reports one as dropped. While synthesis runs, the list is
    // empty.
    const findings = synthesis ? [] : results.findings.slice(0, isPartial ? -1 : undefined)
    const isPdf = mime === PDF
    const boxes = isPdf ? getWordBoxes(paper) : null
    const base = `/api/reviews/${review.id}`
    const isSample = review.sample === 'subcontract'
    // The failure is checked before the empty list, because a failed review has no findings either
    // and would otherwise return an empty summary without an explanation.
    const getDocumentReviewSummary = () => {
      if (hasFailed)
        return 'This document couldn’t be checked because it doesn’t contain readable text. If it’s a scan, run text recognition first.'
      if (findings.length === 0) return ''
      return `${formatCountWithNoun(findings.length, 'clause deserves', 'clauses deserve')} a second look before you sign.\n\nStart with the ones that shift all the risk to you.`
    }
    return {
      review: {
        document_name: review.title,
        overall_risk: findings.map(({ severity }) => severity).toSorted(compareSeverity)[0] ?? '',
        document_type: review.sample === 'chapel' ? 'spec' : 'contract',
        is_spec_review: review.sample === 'chapel',
        counterparty: isSample ? 'Calder Building' : '',
        model_used: 'balanced',
        model_display: getModelLabel('balanced'),
        findings_status: hasFailed ? 'failed' : isPartial ? 'partial' : 'complete',
        notices: isSample ? NOTICES : [],
        output_file_id: annotation.isDone ? review.id : null,
        summary: getDocumentReviewSummary(),
        key_terms: JSON.stringify(
          isSample ? { price: '$11,900', time: '20 working days', parties: PARTIES } : {},
        ),
        action_items: JSON.stringify(
          isSample ? ['1. Ask for Exhibit C', 'Send the changed clauses to Calder Building'] : [],
        ),
        verification_summary: isSample ? VERIFICATION : {},
      },
      findings: findings.map((finding) => createFindingResponse(finding, boxes)),
      code_advisories: isSample ? ADVISORIES : [],
      synthesis: { state: synthesis ? 'running' : 'done', dropped: isPartial ? 1 : 0 },
      annotation: {
        enabled: isPdf && !hasFailed,
        emit_annots: true,
        state: annotation.job ? 'drawing_clouds' : annotation.isDone ? 'done' : undefined,
        message: annotation.job ? 'Drawing the revision clouds' : null,
        annotated_pdf: annotation.isDone ? annotatedPdf(review, paper) : null,
      },
      initial_findings:
        synthesis || hasFailed
          ? null
          : {
              markdown: { download_url: `${base}/findings.md` },
              pdf: { download_url: `${base}/findings.pdf` },
            },
      document_meta: { mime },
      document_text: paper.text,
      pdf_pages: isPdf
        ? getWordBoxes(paper).pages.map((page) => ({ ...page, url: `${base}/pages/${page.page}` }))
        : null,
      bbox_data: boxes,
      consensus,
      transaction: hasFailed
        ? null
        : {
            status: synthesis ? 'in_progress' : 'completed',
            supported_scope: { review_families: ['contract_terms', { label: 'insurance' }] },
            unsupported_scope: { review_families: ['tax'], actions: [] },
            verification: {
              confirmed_count: findings.length,
              requires_input_count: isSample ? 1 : 0,
            },
          },
      trade_scope: isSample ? ['roofing', 'gutters'] : null,
    }
  }

  /** Returns the latest completed review with its findings. */
  const getLatestReviewWithResults = async () => {
    // Takes the first match, so "latest" depends on the order in which the library lists its
    // reviews. Reviews that failed or are still in progress are skipped.
    const review = reviews
      .all()
      .find(({ kind, status }) => kind === 'review' && status === 'completed')
    return review ? { review, ...(await getOrCreateReviewResults(review)) } : null
  }

  // The mode is "raster" if the paper holds printed sheets and "vector" if its pages were laid out
  // from text.
  const annotatedPdf = ({ id }: SavedReview, { printed }: Paper) => ({
    file_id: id,
    preview_url: `/api/reviews/${id}/annotated-pdf/preview`,
    download_url: `/api/reviews/${id}/annotated-pdf/download`,
    annotation_mode: printed ? 'raster' : 'vector',
  })

  world.on('GET /api/reviews/:id', ({ params }) =>
    createReviewResponse(getExistingReview(params.id)),
  )

  world.on('POST /api/reviews/:id/rerun-synthesis', async ({ params }) => {
    const results = await getReviewResultsById(params.id)
    // A request during a running synthesis joins that job. Findings disappear from the review
    // response until it ends, and then the full list is returned, including the one held back
    // before. The saved status isn't touched.
    results.synthesis ??= world.job(SYNTHESIS_MS, () => {
      results.synthesis = null
      results.isPartial = false
    })
    return { status: 'queued' }
  })

  world.on('POST /api/reviews/:id/annotate', async ({ params }) => {
    const review = getExistingReview(params.id)
    const results = await getOrCreateReviewResults(review)
    if (results.mime !== PDF)
      throw refuse(422, { error: 'Only PDF documents get revision clouds.' })
    // Finished clouds are returned at once. The client gets links only in this case, and otherwise
    // has to ask for the review again until its annotation is done.
    if (results.annotation.isDone)
      return { status: 'done', annotated_pdf: annotatedPdf(review, results.paper) }
    startPdfAnnotation(results)
    return { status: 'queued', annotated_pdf: null }
  })

  // Draws the PDF anew for each request from the current findings; no finished file is stored.
  // Preview and download share this function, so both are refused with 404 until the annotation is
  // done.
  const createAnnotatedPdf = async (reviewId: string) => {
    const { annotation, findings, paper } = await getReviewResultsById(reviewId)
    if (!annotation.isDone) throw refuse(404, { error: 'The clouded PDF is not ready yet.' })
    return createPdf('clouded.pdf', ...renderDocumentPages(paper, toConcernHighlights(findings)))
  }
  world.on(
    'GET /api/reviews/:id/annotated-pdf/preview',
    async ({ params }) =>
      new Response(await createAnnotatedPdf(params.id), { headers: { 'Content-Type': PDF } }),
  )
  world.on('GET /api/reviews/:id/annotated-pdf/download', async ({ params }) =>
    createDownloadResponse(await createAnnotatedPdf(params.id)),
  )
  world.on('GET /api/reviews/:id/pages/:page', async ({ params }) => {
    const { pages, printed } = (await getReviewResultsById(params.id)).paper
    // Page numbers in the URL start at 1, so page 1 reads index 0. A number out of range or a text
    // that isn't a number finds no entry and ends in the 404 below.
    const at = Number(params.page) - 1
    // A printed sheet with a photo is sent as that JPEG. Without one, the lines of the page are
    // drawn as SVG.
    const picture = printed?.sheets[at]?.photo?.jpeg
    if (picture)
      return new Response(new Uint8Array(picture), { headers: { 'Content-Type': 'image/jpeg' } })
    const lines = pages[at]
    if (!lines) throw refuse(404, 'This page no longer exists.')
    return new Response(renderPageSvg(lines), { headers: { 'Content-Type': 'image/svg+xml' } })
  })

  // Compares whole keys such as "finding-12", the form in which the review response sends them. It
  // searches the full list, so a finding held back from a partial review can be found too.
  const getFinding = async (reviewId: string, findingKey: string) => {
    const matchingFinding = (await getReviewResultsById(reviewId)).findings.find(
      (each) => getFindingKey(each) === findingKey,
    )
    if (!matchingFinding) throw refuse(404, 'This finding no longer exists.')
    return matchingFinding
  }
  world.on('POST /api/reviews/:id/findings/:finding/resolve', async ({ params, json }) => {
    const finding = await getFinding(params.id, params.finding)
    const { replacement_text: text } = json<{ replacement_text?: string }>()
    finding.resolved = 1
    // Leaving the field out keeps an earlier replacement, while sending blank text clears it: "  "
    // is trimmed to an empty string and becomes null. The final draft then falls back to the
    // suggested text.
    if (text !== undefined) finding.userReplacement = text.trim() || null
  })
  world.on('POST /api/reviews/:id/findings/:finding/unresolve', async ({ params }) => {
    const finding = await getFinding(params.id, params.finding)
    // The user's replacement stays, so resolving the finding again without a text brings it back.
    finding.resolved = 0
  })

  world.on('POST /api/reviews/:id/generate-notice', async ({ params, json }) => {
    const { type } = json<{ type: string }>()
    const title = NOTICE_TITLES[type ?? '']
    if (!title) throw refuse(422, { error: 'This notice no longer exists.' })
    const { findings } = await getReviewResultsById(params.id)
    // Only the first four findings go into the letter, in list order, whatever their severity or
    // resolved state.
    const points = findings.slice(0, 4).map(({ action }) => `- ${action}`)
    const body = `To whom it may concern:\n\nBefore we sign, we’d like to resolve these points:\n\n${points.join('\n')}\n\nBest regards,\nBrightwater Roofing`
    return { ok: true, title, body, type }
  })

  world.on('POST /api/reviews/:id/generate-final-draft', async ({ params }) => {
    const review = getExistingReview(params.id)
    const { findings } = await getOrCreateReviewResults(review)
    const settled = findings.filter(({ resolved }) => resolved)
    if (settled.length === 0)
      throw refuse(422, {
        error: 'nothing_resolved',
        message: 'Resolve at least one finding first.',
      })
    // The user's own text wins over the suggested replacement, and the advised action is the last
    // resort. A resolved finding for "whatever the weather" without user text has no replacement,
    // so its line ends with the advice to except days of bad weather.
    const decisions = settled.map(
      ({ quote, action, replacement, userReplacement }) =>
        `- “${quote}”: ${userReplacement ?? replacement ?? action}`,
    )
    // The prompt is later parsed by the redline skill in skills.ts, which expects this opening
    // sentence, the curly quotes and the "- “" at the start of each decision. Change both places
    // together.
    return {
      ok: true,
      prompt: `Write a redlined version of “${review.title}” with these decisions:\n\n${decisions.join('\n')}`,
      source_file_id: review.documents[0]?.file ?? null,
      document_name: review.title,
    }
  })

  // Keeps the request open until the last reviewer has finished. The list of reviewers is set
  // before the wait, so the status endpoint can show progress in the meantime.
  world.on('POST /api/reviews/:id/double-check', async ({ params, json }) => {
    const results = await getReviewResultsById(params.id)
    const { reviewer_models: chosen = [] } = json<{ reviewer_models?: string[] }>()
    if (chosen.length === 0 || chosen.length > 5)
      throw refuse(422, { error: 'reviewer_count', message: 'Choose one to five reviewers.' })
    results.reviewers = chosen.map((model) => ({
      id: world.nextId(),
      model,
      model_display: getModelLabel(model),
      status: 'in_progress',
    }))
    await Promise.all(
      results.reviewers.map(
        (reviewer, position) =>
          new Promise<void>((resolve) => {
            // Reviewers finish one after another: with three, at 2, 4 and 6 seconds.
            world.job(REVIEWER_MS * (position + 1), () => {
              reviewer.status = 'completed'
              resolve()
            })
          }),
      ),
    )
    // Replaces earlier opinions, including the one that a disputed concern starts with. The first
    // reviewer adds a caveat to the third finding; all other verdicts are plain agreement.
    results.findings.forEach((finding, index) => {
      finding.opinions = results.reviewers.map(({ model, model_display }, position) => ({
        id: world.nextId(),
        reviewer_model: model,
        reviewer_display: model_display,
        ...(index === 2 && position === 0
          ? { verdict: 'agree_with_caveat', commentary: 'A cap of ten percent is usual here.' }
          : { verdict: 'agree' }),
      }))
    })
    results.consensus = {
      overall_verdict: 'partial',
      average_agreement: 86.5,
      reviewer_count: chosen.length,
      new_findings_count: 0,
      summary: 'The reviewers agree on all but one finding.',
    }
    return { ok: true }
  })
  world.on('GET /api/reviews/:id/double-check/status', async ({ params }) => ({
    reviewers: (await getReviewResultsById(params.id)).reviewers,
  }))

  // Source of both the Markdown and the PDF download, so the two have the same content.
  const buildReviewReportMarkdown = async (reviewId: string) => {
    const { title } = getExistingReview(reviewId)
    const { findings } = await getReviewResultsById(reviewId)
    // Whitespace in a quote is collapsed because a line break would end the Markdown heading in
    // the middle of the clause.
    const parts = findings.map(
      ({ severity, quote, risk, action }) =>
        `## ${severity}: “${quote.replaceAll(/\s+/g, ' ')}”\n${risk} ${action}`,
    )
    // Joining an empty list gives an empty string, which is why || supplies the fallback sentence.
    return `# ${title}\n\n${parts.join('\n\n') || 'Nothing needs a second look.'}\n`
  }
  world.on('GET /api/reviews/:id/findings.md', async ({ params }) =>
    createDownloadResponse(
      new File([await buildReviewReportMarkdown(params.id)], 'findings.md', {
        type: 'text/markdown',
      }),
    ),
  )
  world.on('GET /api/reviews/:id/findings.pdf', async ({ params }) =>
    createDownloadResponse(createPdf('findings.pdf', await buildReviewReportMarkdown(params.id))),
  )
  return { getLatestReview: getLatestReviewWithResults }
}

/** Returns the string that identifies a finding in requests and responses. */
const getFindingKey = ({ id }: Finding) => `finding-${id}`

function createFindingResponse(finding: Finding, boxes: ReturnType<typeof getWordBoxes> | null) {
  const { start, end } = finding
  // Compares with null instead of testing for truth, because a quote at the very start of the text
  // has offset 0. Unanchored findings get no rectangles, and neither do documents that aren't
  // PDFs.
  const isAnchored = start !== null && end !== null
  return {
    id: getFindingKey(finding),
    severity: finding.severity,
    category: finding.category,
    resolved: finding.resolved,
    risk_description: finding.risk,
    clause_text: finding.quote,
    quote_source: 'text',
    clause_offset_start: start,
    clause_offset_end: end,
    annotation_anchor: {
      persisted: true,
      anchored: isAnchored,
      status: 'canonical_unique',
      note: isAnchored ? '' : 'not in the text',
      rectangles: boxes && isAnchored ? getBoxesOfTextRange(boxes, start, end) : [],
    },
    company_standard: finding.standard,
    deviation: finding.deviation,
    recommended_action: finding.action,
    recommended_replacement_text: finding.replacement,
    user_replacement_text: finding.userReplacement,
    regulatory_citation: finding.citation,
    regulatory_url: finding.url,
    affected_trades: finding.trades ?? [],
    surfaced_by_model: finding.isSecondPass ? 'deep' : '',
    surfaced_by_model_display: finding.isSecondPass ? 'Deep' : '',
    opinions: finding.opinions,
  }
}

/**
 * The order of the keys in COLORS is the ranking, and the first severity after sorting becomes the
 * overall risk. A severity that isn't a key gets index -1 and would sort before all others.
 */
const SEVERITIES = Object.keys(COLORS)
const compareSeverity = (one: string, other: string) =>
  SEVERITIES.indexOf(one) - SEVERITIES.indexOf(other)

const PARTIES = ['Calder Building', 'Brightwater Roofing']

/**
 * Sent only with the sample subcontract; other reviews get an empty object.
 */
const VERIFICATION = {
  items_to_verify: [
    {
      candidate_id: 'exhibit',
      title: 'Exhibit C',
      question: 'Does it change the scope of the work?',
      quote: 'Exhibits A to C are part of this agreement.',
    },
  ],
  source_cleared: [
    {
      candidate_id: 'retention',
      title: 'Retention of 10 percent',
      reason: 'It’s within what the state allows.',
      source: { url: 'https://example.com/retention' },
    },
  ],
  not_released: [{}],
}

/**
 * Doubles as the list of accepted types: generate-notice refuses a type without a title here.
 */
const NOTICE_TITLES: Record<string, string> = {
  request_to_address_issues: 'Request to Address Issues',
  counter_proposal: 'Counter-Proposal',
  request_for_clarification: 'Request for Clarification',
  notice_of_intent_to_negotiate: 'Notice of Intent to Negotiate',
}
