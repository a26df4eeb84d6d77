import { getLinkIfSafe, getUrlIfOnService } from '../../lib/urls.ts'
import { readAdvisory } from '../advisories/readAdvisory.ts'
import type { CodeAdvisory } from '../advisories/codeAdvisory.ts'
import {
  anyId,
  toObjectOrEmpty,
  flag,
  toArrayOrEmpty,
  optional,
  number,
  parseJsonIfText,
  type Fields,
} from '../../lib/read.ts'
import { toReadableTexts, toReadableText } from './flatText.ts'
import {
  clauseCategoryLabel,
  REVIEWER_STANCES,
  SEVERITY_ORDER,
  type Severity,
  type Verdict,
} from './vocabulary.ts'

/** Id of a review or a finding. */
export type Id = number | string

/** A full review of one document. */
export interface DocumentReview {
  name: string
  risk: Severity | null
  documentType: string
  counterparty: string
  model: string
  modelDisplay: string
  isSpec: boolean
  /**
   * Status of the findings: "partial", "failed", "verification_unavailable", or another value,
   * which has no effect.
   */
  findingsStatus: string
  summary: ReviewSummary
  findings: readonly ReviewFinding[]
  advisories: readonly CodeAdvisory[]
  notices: readonly ReviewNotice[]
  synthesis: { state: string; dropped: number }
  annotation: Annotation
  document: ReviewedDocument
  consensus: ReviewConsensus | null
  /** The trades that the account works in. */
  trades: readonly string[]
}

export interface ReviewSummary {
  text: string
  keyTerms: readonly (readonly [name: string, value: string])[]
  actionItems: readonly string[]
  /** Explains why evidence is missing. Empty if none is missing. */
  evidenceFailure: string
  limitation: { text: string; isSevere: boolean } | null
  /** Whether the independent check was skipped. The user then has to verify the findings. */
  needsManualVerification: boolean
  toVerify: readonly ItemToVerify[]
  clearedCandidates: readonly { title: string; reason: string; source: string }[]
  run: ReviewRun | null
  initialFindings: { markdown: string; pdf: string }
}

interface ItemToVerify {
  title: string
  question: string
  quote: string
  correction: string
}

/**
 * Result of a review: its status, what it did and didn't check, and how many findings it has of
 * each kind.
 */
interface ReviewRun {
  status: string
  checked: readonly string[]
  unchecked: readonly string[]
  confirmed: number
  needInput: number
  auditOnly: number
}

export interface ReviewFinding {
  id: Id
  severity: Severity
  category: string
  resolved: boolean
  risk: string
  clause: string
  isFromImage: boolean
  /** Position of the clause in the document's text. */
  range: { start: number; end: number } | null
  anchor: Anchor | null
  standard: string
  deviation: string
  action: string
  suggestedText: string
  ownText: string
  citation: string
  citationUrl: string
  trades: readonly string[]
  /**
   * Name of the AI model that added this finding in a second opinion. Empty for findings of the
   * original review.
   */
  foundBy: string
  opinions: readonly FindingOpinion[]
}

/** Position of a finding's evidence on the pages. */
interface Anchor {
  /** False until the service has looked for the evidence on the pages. */
  persisted: boolean
  /** Whether the service has found the evidence, at exactly one place. */
  anchored: boolean
  status: string
  note: string
  boxes: readonly Box[]
}

export interface Box {
  page: number
  x: number
  y: number
  w: number
  h: number
}

export interface WordBox extends Box {
  start: number
  end: number
}

export interface FindingOpinion {
  id: string
  verdict: Verdict
  reviewer: string
  severity: Severity | null
  commentary: string
  alternative: string
}

export interface ReviewNotice {
  title: string
  tone: string
  audience: string
  body: string
}

export interface Annotation {
  enabled: boolean
  state: string
  message: string
  pdf: AnnotatedPdf | null
}

export interface AnnotatedPdf {
  fileId: string
  previewUrl: string
  downloadUrl: string
  isRaster: boolean
}

export interface ReviewedDocument {
  isPdf: boolean
  /** The whole text of the document. Form feeds separate the pages. */
  text: string
  /**
   * The document's pages. Empty if it isn't a PDF, or if the positions of its words are missing.
   */
  pages: readonly ReviewedPage[]
  /** The position of each word on the pages, in the order of the text. */
  words: readonly WordBox[]
}

export interface ReviewedPage {
  page: number
  url: string
  /** Size of the page, in the same unit as the positions of its words. */
  width: number
  height: number
}

export interface ReviewConsensus {
  verdict: string
  agreement: number | null
  reviewers: number
  newFindings: number
  summary: string
}

/** An AI model that was asked for a second opinion. The service calls this a double-check. */
export interface DoubleCheckReviewer {
  id: string
  name: string
  status: string
}

const PAGE = { width: 612, height: 792 }

/**
 * Parses the response for a review. If the document has already loaded, it is taken from
 * `previous`, because it never changes.
 */
export function readDocumentReview(response: unknown, previous?: DocumentReview): DocumentReview {
  const record = toObjectOrEmpty(response)
  const review = toObjectOrEmpty(record.review)
  const synthesis = toObjectOrEmpty(record.synthesis)
  const loadedDocument = previous?.document
  return {
    name: toReadableText(review.document_name),
    risk: parseSeverity(review.overall_risk),
    documentType: toReadableText(review.document_type),
    counterparty: toReadableText(review.counterparty),
    model: toReadableText(review.model_used),
    modelDisplay: toReadableText(review.model_display),
    isSpec: flag(review.is_spec_review),
    findingsStatus: toReadableText(review.findings_status),
    summary: readReviewSummary(record, review),
    findings: toArrayOrEmpty(record.findings).map(readFinding),
    advisories: toArrayOrEmpty(record.code_advisories).map(readAdvisory),
    notices: toArrayOrEmpty(review.notices).map(readNotice),
    synthesis: { state: toReadableText(synthesis.state), dropped: number(synthesis.dropped) },
    annotation: readAnnotation(record.annotation),
    document:
      loadedDocument?.text && (loadedDocument.pages.length > 0 || !loadedDocument.isPdf)
        ? loadedDocument
        : readReviewedDocument(record),
    consensus: record.consensus ? readConsensus(toObjectOrEmpty(record.consensus)) : null,
    trades: toReadableTexts(record.trade_scope),
  }
}

function readReviewSummary(record: Fields, review: Fields): ReviewSummary {
  const checks = toObjectOrEmpty(review.verification_summary)
  const files = toObjectOrEmpty(record.initial_findings)
  const disclosure = toReadableText(review.degradation_disclosure)
  const level = toReadableText(review.degradation_level)
  return {
    text: toReadableText(review.summary).trim(),
    keyTerms: Object.entries(toObjectOrEmpty(parseJsonIfText(review.key_terms))).map(
      ([name, value]) => [clauseCategoryLabel(name), toReadableText(value) || '—'] as const,
    ),
    // Remove the number at the start of an item, but not the "1.5" of an amount.
    actionItems: toReadableTexts(parseJsonIfText(review.action_items)).map((item) =>
      item.replace(/^\s*\d+\.(?!\d)\s*/, ''),
    ),
    evidenceFailure: flag(review.evidence_compilation_failed)
      ? toReadableText(review.evidence_compilation_disclosure)
      : '',
    limitation:
      disclosure && level !== 'none'
        ? { text: disclosure, isSevere: level === 'manifest_invalid' || level === 'failed' }
        : null,
    needsManualVerification: checks.mode === 'bypass_release_all',
    toVerify: toArrayOrEmpty(checks.items_to_verify ?? checks.questions).map((value) => {
      const item = toObjectOrEmpty(value)
      return {
        title: toReadableText(item.title) || 'Item to verify',
        question: toReadableText(item.question) || toReadableText(item.reason),
        quote: toReadableText(item.quote),
        correction: toReadableText(item.proposed_correction),
      }
    }),
    clearedCandidates: toArrayOrEmpty(checks.source_cleared).map((value) => {
      const item = toObjectOrEmpty(value)
      return {
        title: toReadableText(item.title) || 'Reviewed candidate',
        reason: toReadableText(item.reason),
        source: toReadableText(toObjectOrEmpty(item.source).url),
      }
    }),
    run: record.transaction
      ? readReviewRun(toObjectOrEmpty(record.transaction), review, checks)
      : null,
    initialFindings: {
      markdown: getLinkIfSafe(toObjectOrEmpty(files.markdown).download_url),
      pdf: getLinkIfSafe(toObjectOrEmpty(files.pdf).download_url),
    },
  }
}

function readReviewRun(run: Fields, review: Fields, checks: Fields): ReviewRun {
  const counts = toObjectOrEmpty(run.verification)
  const uncheckedScope = toObjectOrEmpty(run.unsupported_scope)
  return {
    status: clauseCategoryLabel(toReadableText(run.status) || 'unknown'),
    checked: scopeLabels(toObjectOrEmpty(run.supported_scope).review_families),
    unchecked: [
      ...scopeLabels(uncheckedScope.review_families),
      ...scopeLabels(uncheckedScope.actions),
    ],
    confirmed: numberOrNull(counts.confirmed_count) ?? number(review.verification_confirmed_count),
    needInput:
      numberOrNull(counts.requires_input_count) ?? number(review.verification_question_count),
    auditOnly: toArrayOrEmpty(checks.not_released).length,
  }
}

/**
 * Returns the names of what a review has or hasn't checked. Each entry is a string, or an object
 * with its name in one of several fields.
 */
const scopeLabels = (scope: unknown): string[] =>
  toArrayOrEmpty(scope)
    .map((entry) => {
      const { label, family, request, kind } = toObjectOrEmpty(entry)
      const name = typeof entry === 'string' ? entry : label || family || request || kind
      return clauseCategoryLabel(toReadableText(name))
    })
    .filter(Boolean)

function readFinding(value: unknown): ReviewFinding {
  const finding = toObjectOrEmpty(value)
  const [start, end] = [finding.clause_offset_start, finding.clause_offset_end].map(numberOrNull)
  const finder = toReadableText(finding.surfaced_by_model)
  return {
    id: anyId(finding.id) ?? 0,
    severity: parseSeverity(finding.severity) ?? 'medium',
    category: toReadableText(finding.category),
    resolved: flag(finding.resolved),
    risk: toReadableText(finding.risk_description),
    clause: toReadableText(finding.clause_text),
    isFromImage: finding.quote_source === 'image',
    range:
      typeof start === 'number' && typeof end === 'number' && end > start ? { start, end } : null,
    anchor: finding.annotation_anchor
      ? readAnnotationAnchor(toObjectOrEmpty(finding.annotation_anchor))
      : null,
    standard: toReadableText(finding.company_standard),
    deviation: toReadableText(finding.deviation),
    action: toReadableText(finding.recommended_action),
    suggestedText: toReadableText(finding.recommended_replacement_text).trim(),
    ownText: toReadableText(finding.user_replacement_text).trim(),
    citation: toReadableText(finding.regulatory_citation),
    citationUrl: toReadableText(finding.regulatory_url),
    trades: toReadableTexts(finding.affected_trades),
    foundBy: finder && (toReadableText(finding.surfaced_by_model_display).trim() || finder),
    opinions: toArrayOrEmpty(finding.opinions).map(readReviewerOpinion),
  }
}

const readAnnotationAnchor = (anchor: Fields): Anchor => ({
  persisted: flag(anchor.persisted),
  anchored: flag(anchor.anchored),
  status: toReadableText(anchor.status),
  note: toReadableText(anchor.note),
  boxes: toArrayOrEmpty(anchor.rectangles).map(readPageRectangle),
})

function readPageRectangle(value: unknown): Box {
  const { page, x, y, w, h } = toObjectOrEmpty(value)
  return {
    page: number(page),
    x: number(x),
    y: number(y),
    w: number(w),
    h: number(h),
  }
}

/**
 * Parses a word and its position. Doesn't call `readPageRectangle`, because copying its result
 * would take too long: a long document has more than 100,000 words.
 */
function readWordBox(value: unknown): WordBox {
  const { page, x, y, w, h, char_start, char_end } = toObjectOrEmpty(value)
  return {
    page: number(page),
    x: number(x),
    y: number(y),
    w: number(w),
    h: number(h),
    start: number(char_start),
    end: number(char_end),
  }
}

function readReviewerOpinion(value: unknown, position = 0): FindingOpinion {
  const opinion = toObjectOrEmpty(value)
  const verdict = toReadableText(opinion.verdict)
  return {
    id: toReadableText(opinion.id) || String(position),
    verdict: Object.hasOwn(REVIEWER_STANCES, verdict) ? (verdict as Verdict) : 'no_comment',
    reviewer:
      toReadableText(opinion.reviewer_display).trim() || toReadableText(opinion.reviewer_model),
    severity: parseSeverity(opinion.severity_adjusted_to),
    commentary: toReadableText(opinion.commentary).trim(),
    alternative: toReadableText(opinion.alternative_action).trim(),
  }
}

function readNotice(value: unknown): ReviewNotice {
  const notice = toObjectOrEmpty(value)
  return {
    title: toReadableText(notice.title),
    tone: toReadableText(notice.tone),
    audience: toReadableText(notice.audience),
    body: toReadableText(notice.body),
  }
}

function readAnnotation(value: unknown): Annotation {
  const annotation = toObjectOrEmpty(value)
  return {
    enabled: flag(annotation.enabled),
    state: toReadableText(annotation.state) || 'idle',
    message: toReadableText(annotation.message),
    pdf: readAnnotatedPdf(annotation.annotated_pdf),
  }
}

export function readAnnotatedPdf(value: unknown): AnnotatedPdf | null {
  if (!value) return null
  const pdf = toObjectOrEmpty(value)
  return {
    fileId: toReadableText(pdf.file_id),
    previewUrl: getUrlIfOnService(pdf.preview_url),
    downloadUrl: getLinkIfSafe(pdf.download_url),
    isRaster: pdf.annotation_mode === 'raster',
  }
}

function readReviewedDocument(record: Fields): ReviewedDocument {
  const isPdf = toObjectOrEmpty(record.document_meta).mime === 'application/pdf'
  const boxes = record.bbox_data ? toObjectOrEmpty(record.bbox_data) : null
  const sizes = new Map(
    toArrayOrEmpty(boxes?.pages)
      .map(toObjectOrEmpty)
      .map((page) => [numberOrNull(page.page), page] as const),
  )
  return {
    isPdf,
    text: toReadableText(record.document_text),
    pages:
      isPdf && boxes
        ? toArrayOrEmpty(record.pdf_pages).map((value) => {
            const page = toObjectOrEmpty(value)
            const pageNumber = number(page.page)
            const size = sizes.get(pageNumber) ?? page
            return {
              page: pageNumber,
              url: getUrlIfOnService(page.url),
              width: numberOrNull(size.width) || PAGE.width,
              height: numberOrNull(size.height) || PAGE.height,
            }
          })
        : [],
    words: toArrayOrEmpty(boxes?.words).map(readWordBox),
  }
}

const readConsensus = (consensus: Fields): ReviewConsensus => ({
  verdict: toReadableText(consensus.overall_verdict),
  agreement: numberOrNull(consensus.average_agreement),
  reviewers: number(consensus.reviewer_count),
  newFindings: number(consensus.new_findings_count),
  summary: toReadableText(consensus.summary),
})

export function readReviewer(value: unknown): DoubleCheckReviewer {
  const reviewer = toObjectOrEmpty(value)
  return {
    id: toReadableText(reviewer.id),
    name: toReadableText(reviewer.model_display).trim() || toReadableText(reviewer.model),
    status: toReadableText(reviewer.status),
  }
}

const numberOrNull = optional(number)

const parseSeverity = (value: unknown): Severity | null =>
  SEVERITY_ORDER.find((severity) => severity === value) ?? null

const IN_PROGRESS =
  /^(queued|processing|resolving_anchors|drawing_clouds|building_comment_log|storing)$/

export const isAnnotationInProgress = ({ state }: Annotation): boolean => IN_PROGRESS.test(state)

export const isReviewSynthesisPending = ({ synthesis }: DocumentReview): boolean =>
  /^(queued|running)$/.test(synthesis.state)

/**
 * Returns whether the number of findings can be shown. Otherwise, "0 findings" would look like a
 * clean document.
 */
export const canShowFindingCount = (record: DocumentReview): boolean =>
  record.findings.length > 0 ||
  !(
    isReviewSynthesisPending(record) ||
    /^(partial|failed|verification_unavailable)$/.test(record.findingsStatus)
  )

/** Returns the PDF with revision clouds if it is finished and up to date. */
export const getReadyAnnotatedPdf = (annotation: Annotation): AnnotatedPdf | null =>
  isAnnotationInProgress(annotation) || /^(failed|stale|invalid)$/.test(annotation.state)
    ? null
    : annotation.pdf
