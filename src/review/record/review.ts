import { isSafeLinkHref } from '../../lib/urls.ts'
import type { CodeAdvisory } from '../advisories/codeAdvisory.ts'
import {
  fieldsOf,
  flagOf,
  listOf,
  numberOf,
  parseJsonOrNull,
  textOf,
  textsOf,
  type Fields,
} from './read.ts'
import {
  clauseCategoryLabel,
  REVIEWER_STANCES,
  SEVERITY_ORDER,
  type Severity,
  type Verdict,
} from './vocabulary.ts'

/** One full review of a document. */
export interface DocumentReview {
  name: string
  risk: Severity | null
  documentType: string
  counterparty: string
  model: string
  modelDisplay: string
  isSpec: boolean
  /** "partial", "failed", "verification_unavailable", or one without a consequence. */
  findingsStatus: string
  summary: ReviewSummary
  findings: readonly ReviewFinding[]
  advisories: readonly CodeAdvisory[]
  notices: readonly ReviewNotice[]
  synthesis: { state: string; dropped: number }
  annotation: Annotation
  document: ReviewedDocument
  consensus: ReviewConsensus | null
  /** The account's trades. */
  trades: readonly string[]
}

export interface ReviewSummary {
  text: string
  keyTerms: readonly (readonly [name: string, value: string])[]
  actionItems: readonly string[]
  /** Why evidence is missing. */
  evidenceFailure: string
  limitation: { text: string; isGrave: boolean } | null
  /** The independent check was skipped. */
  isManual: boolean
  toVerify: readonly ItemToVerify[]
  cleared: readonly { title: string; reason: string; source: string }[]
  run: ReviewRun | null
  initialFindings: { markdown: string; pdf: string }
}

export interface ItemToVerify {
  title: string
  question: string
  quote: string
  correction: string
}

/** What the review has checked. */
interface ReviewRun {
  status: string
  checked: readonly string[]
  unchecked: readonly string[]
  confirmed: number
  needInput: number
  auditOnly: number
}

export interface ReviewFinding {
  id: number
  severity: Severity
  category: string
  resolved: boolean
  risk: string
  clause: string
  isFromImage: boolean
  /** Where the clause stands in the document's text. */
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
  /** The reviewer who found it on a second pass. */
  foundBy: string
  opinions: readonly FindingOpinion[]
}

/** Where a finding's evidence stands on the pages. */
interface Anchor {
  persisted: boolean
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
  /** A form feed parts its pages. */
  text: string
  /** None where the pages can't be shown with their marks. */
  pages: readonly ReviewedPage[]
  /** In the order of the text. */
  words: readonly WordBox[]
}

export interface ReviewedPage {
  page: number
  url: string
  /** In the unit of the word boxes. */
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

export interface DoubleCheckReviewer {
  id: string
  name: string
  status: string
}

const PAGE = { width: 612, height: 792 }

/** The document never changes once it is there: it is taken over from what is `shown`. */
export function readReview(answer: unknown, shown?: DocumentReview): DocumentReview {
  const record = fieldsOf(answer)
  const review = fieldsOf(record.review)
  const synthesis = fieldsOf(record.synthesis)
  const known = shown?.document
  return {
    name: textOf(review.document_name),
    risk: severityOrNull(review.overall_risk),
    documentType: textOf(review.document_type),
    counterparty: textOf(review.counterparty),
    model: textOf(review.model_used),
    modelDisplay: textOf(review.model_display),
    isSpec: flagOf(review.is_spec_review),
    findingsStatus: textOf(review.findings_status),
    summary: readSummary(record, review),
    findings: listOf(record.findings, readFinding),
    advisories: listOf(record.code_advisories, readAdvisory),
    notices: listOf(review.notices, readNotice),
    synthesis: { state: textOf(synthesis.state), dropped: numberOf(synthesis.dropped) ?? 0 },
    annotation: readAnnotation(record.annotation),
    document:
      known?.text && (known.pages.length > 0 || !known.isPdf) ? known : readDocument(record),
    consensus: record.consensus ? readConsensus(fieldsOf(record.consensus)) : null,
    trades: textsOf(record.trade_scope),
  }
}

function readSummary(record: Fields, review: Fields): ReviewSummary {
  const checks = fieldsOf(review.verification_summary)
  const files = fieldsOf(record.initial_findings)
  const disclosure = textOf(review.degradation_disclosure)
  const level = textOf(review.degradation_level)
  return {
    text: textOf(review.summary).trim(),
    keyTerms: Object.entries(fieldsOf(parseJsonOrNull(review.key_terms))).map(
      ([name, value]) => [clauseCategoryLabel(name), textOf(value) || '—'] as const,
    ),
    actionItems: textsOf(parseJsonOrNull(review.action_items)).map((item) =>
      item.replace(/^\s*\d+\.\s*/, ''),
    ),
    evidenceFailure: flagOf(review.evidence_compilation_failed)
      ? textOf(review.evidence_compilation_disclosure)
      : '',
    limitation:
      disclosure && level !== 'none'
        ? { text: disclosure, isGrave: level === 'manifest_invalid' || level === 'failed' }
        : null,
    isManual: checks.mode === 'bypass_release_all',
    toVerify: listOf(checks.items_to_verify ?? checks.questions, (value) => {
      const item = fieldsOf(value)
      return {
        title: textOf(item.title) || 'Item to verify',
        question: textOf(item.question) || textOf(item.reason),
        quote: textOf(item.quote),
        correction: textOf(item.proposed_correction),
      }
    }),
    cleared: listOf(checks.source_cleared, (value) => {
      const item = fieldsOf(value)
      return {
        title: textOf(item.title) || 'Reviewed candidate',
        reason: textOf(item.reason),
        source: textOf(fieldsOf(item.source).url),
      }
    }),
    run: record.transaction ? readRun(fieldsOf(record.transaction), review, checks) : null,
    initialFindings: {
      markdown: addressOf(fieldsOf(files.markdown).download_url),
      pdf: addressOf(fieldsOf(files.pdf).download_url),
    },
  }
}

function readRun(run: Fields, review: Fields, checks: Fields): ReviewRun {
  const counts = fieldsOf(run.verification)
  const left = fieldsOf(run.unsupported_scope)
  return {
    status: clauseCategoryLabel(textOf(run.status) || 'unknown'),
    checked: scopeLabels(fieldsOf(run.supported_scope).review_families),
    unchecked: [...scopeLabels(left.review_families), ...scopeLabels(left.actions)],
    confirmed:
      numberOf(counts.confirmed_count) ?? numberOf(review.verification_confirmed_count) ?? 0,
    needInput:
      numberOf(counts.requires_input_count) ?? numberOf(review.verification_question_count) ?? 0,
    auditOnly: listOf(checks.not_released, Boolean).length,
  }
}

/** Each entry is a text, or an object that has its name in one of several fields. */
const scopeLabels = (scope: unknown): string[] =>
  listOf(scope, (entry) => {
    const { label, family, request, kind } = fieldsOf(entry)
    const name = typeof entry === 'string' ? entry : label || family || request || kind
    return clauseCategoryLabel(textOf(name))
  }).filter(Boolean)

function readFinding(value: unknown): ReviewFinding {
  const finding = fieldsOf(value)
  const [start, end] = [finding.clause_offset_start, finding.clause_offset_end].map(numberOf)
  const finder = textOf(finding.surfaced_by_model)
  return {
    id: numberOf(finding.id) ?? 0,
    severity: severityOrNull(finding.severity) ?? 'medium',
    category: textOf(finding.category),
    resolved: flagOf(finding.resolved),
    risk: textOf(finding.risk_description),
    clause: textOf(finding.clause_text),
    isFromImage: finding.quote_source === 'image',
    range:
      typeof start === 'number' && typeof end === 'number' && end > start ? { start, end } : null,
    anchor: finding.annotation_anchor ? readAnchor(fieldsOf(finding.annotation_anchor)) : null,
    standard: textOf(finding.company_standard),
    deviation: textOf(finding.deviation),
    action: textOf(finding.recommended_action),
    suggestedText: textOf(finding.recommended_replacement_text).trim(),
    ownText: textOf(finding.user_replacement_text).trim(),
    citation: textOf(finding.regulatory_citation),
    citationUrl: textOf(finding.regulatory_url),
    trades: textsOf(finding.affected_trades),
    foundBy: finder && (textOf(finding.surfaced_by_model_display).trim() || finder),
    opinions: listOf(finding.opinions, readOpinion),
  }
}

const readAnchor = (anchor: Fields): Anchor => ({
  persisted: flagOf(anchor.persisted),
  anchored: flagOf(anchor.anchored),
  status: textOf(anchor.status),
  note: textOf(anchor.note),
  boxes: listOf(anchor.rectangles, readBox),
})

function readBox(value: unknown): Box {
  const { page, x, y, w, h } = fieldsOf(value)
  return { page: sizeOf(page), x: sizeOf(x), y: sizeOf(y), w: sizeOf(w), h: sizeOf(h) }
}

/** A long document has more than 100,000 of these: nothing is copied on the way. */
function readWord(value: unknown): WordBox {
  const { page, x, y, w, h, char_start, char_end } = fieldsOf(value)
  return {
    page: sizeOf(page),
    x: sizeOf(x),
    y: sizeOf(y),
    w: sizeOf(w),
    h: sizeOf(h),
    start: sizeOf(char_start),
    end: sizeOf(char_end),
  }
}

const sizeOf = (value: unknown): number =>
  typeof value === 'number' ? value : (numberOf(value) ?? 0)

function readOpinion(value: unknown, position = 0): FindingOpinion {
  const opinion = fieldsOf(value)
  const verdict = textOf(opinion.verdict)
  return {
    id: textOf(opinion.id) || String(position),
    verdict: Object.hasOwn(REVIEWER_STANCES, verdict) ? (verdict as Verdict) : 'no_comment',
    reviewer: textOf(opinion.reviewer_display).trim() || textOf(opinion.reviewer_model),
    severity: severityOrNull(opinion.severity_adjusted_to),
    commentary: textOf(opinion.commentary).trim(),
    alternative: textOf(opinion.alternative_action).trim(),
  }
}

function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = fieldsOf(value)
  const basis = (name: string) => ({ status: textOf(fieldsOf(advisory[name]).status) })
  const citation = fieldsOf(advisory.direct_web_citation)
  const anchor = fieldsOf(fieldsOf(advisory.document_evidence).anchor)
  const requirement = fieldsOf(advisory.requirement_basis)
  return {
    advisory_uuid: textOf(advisory.advisory_uuid) || String(position),
    code_family: textOf(advisory.code_family),
    potential_severity: textOf(advisory.potential_severity),
    advisory_text: textOf(advisory.advisory_text),
    recommended_action: textOf(advisory.recommended_action),
    provenance_class: textOf(advisory.provenance_class),
    provenance_label: textOf(advisory.provenance_label),
    reliance_instruction: textOf(advisory.reliance_instruction),
    direct_web_citation: { url: textOf(citation.url), title: textOf(citation.title) },
    jurisdiction_basis: basis('jurisdiction_basis'),
    edition_basis: basis('edition_basis'),
    applicability_basis: basis('applicability_basis'),
    requirement_basis: {
      status: textOf(requirement.status),
      training_cutoff_disclosure: textOf(requirement.training_cutoff_disclosure),
    },
    document_evidence: {
      anchor: { pages: listOf(anchor.pages, numberOf).filter((page) => page !== null) },
    },
  }
}

function readNotice(value: unknown): ReviewNotice {
  const notice = fieldsOf(value)
  return {
    title: textOf(notice.title),
    tone: textOf(notice.tone),
    audience: textOf(notice.audience),
    body: textOf(notice.body),
  }
}

function readAnnotation(value: unknown): Annotation {
  const annotation = fieldsOf(value)
  return {
    enabled: flagOf(annotation.enabled),
    state: textOf(annotation.state) || 'idle',
    message: textOf(annotation.message),
    pdf: readAnnotatedPdf(annotation.annotated_pdf),
  }
}

export function readAnnotatedPdf(value: unknown): AnnotatedPdf | null {
  if (!value) return null
  const pdf = fieldsOf(value)
  return {
    fileId: textOf(pdf.file_id),
    previewUrl: addressOf(pdf.preview_url),
    downloadUrl: addressOf(pdf.download_url),
    isRaster: pdf.annotation_mode === 'raster',
  }
}

function readDocument(record: Fields): ReviewedDocument {
  const isPdf = fieldsOf(record.document_meta).mime === 'application/pdf'
  const boxes = record.bbox_data ? fieldsOf(record.bbox_data) : null
  const sizes = new Map(
    listOf(boxes?.pages, fieldsOf).map((page) => [numberOf(page.page), page] as const),
  )
  return {
    isPdf,
    text: textOf(record.document_text),
    pages:
      isPdf && boxes
        ? listOf(record.pdf_pages, (value) => {
            const page = fieldsOf(value)
            const number = numberOf(page.page) ?? 0
            const size = sizes.get(number) ?? page
            return {
              page: number,
              url: textOf(page.url),
              width: numberOf(size.width) || PAGE.width,
              height: numberOf(size.height) || PAGE.height,
            }
          })
        : [],
    words: listOf(boxes?.words, readWord),
  }
}

const readConsensus = (consensus: Fields): ReviewConsensus => ({
  verdict: textOf(consensus.overall_verdict),
  agreement: numberOf(consensus.average_agreement),
  reviewers: numberOf(consensus.reviewer_count) ?? 0,
  newFindings: numberOf(consensus.new_findings_count) ?? 0,
  summary: textOf(consensus.summary),
})

export function readReviewer(value: unknown): DoubleCheckReviewer {
  const reviewer = fieldsOf(value)
  return {
    id: textOf(reviewer.id),
    name: textOf(reviewer.model_display).trim() || textOf(reviewer.model),
    status: textOf(reviewer.status),
  }
}

const severityOrNull = (value: unknown): Severity | null =>
  SEVERITY_ORDER.find((severity) => severity === value) ?? null

const addressOf = (value: unknown): string => (isSafeLinkHref(value) ? value : '')

const IN_PROGRESS =
  /^(queued|processing|resolving_anchors|drawing_clouds|building_comment_log|storing)$/

export const isAnnotating = ({ state }: Annotation): boolean => IN_PROGRESS.test(state)

export const isSynthesizing = ({ synthesis }: DocumentReview): boolean =>
  /^(queued|running)$/.test(synthesis.state)

/** The clouded PDF, where it may take the place of the document. */
export const readyPdf = (annotation: Annotation): AnnotatedPdf | null =>
  isAnnotating(annotation) || /^(failed|stale|invalid)$/.test(annotation.state)
    ? null
    : annotation.pdf
