import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import type { PanelFacts } from './facts.ts'
import {
  captureNavigation,
  capturePanelFields,
  captureVisibleText,
  type NavigationEntry,
  type PanelField,
} from './captureDom.ts'

/**
 * Basic data of an open panel for the reports to the assistant. Provided by the panel's
 * `PanelWorkspace`.
 */
export interface PanelSubject {
  panel: string
  surface: string
  selected: Record<string, unknown>
  privateContent: boolean
}

/**
 * State of an open panel for the assistant, as reported by the panel's components. `PanelCapture`
 * adds what is read from the DOM.
 */
export interface PanelReport {
  panel: string
  surface: string
  selected: Record<string, unknown>
  views: PanelFacts[]
  draft_state_known: boolean
  has_unsaved_edits: boolean
  refresh_pending: boolean
}

/** An open panel as the assistant sees it, including the visible text and the form fields. */
export interface PanelCapture extends PanelReport {
  visible_text: string
  fields: PanelField[]
  navigation: NavigationEntry[]
  truncated: boolean
  content_withheld: boolean
  coverage: typeof COVERAGE
}

const COVERAGE = 'rendered_text_audited_fields_and_explicit_views_not_images_or_embedded_documents'
const MAX_VIEWS = 12
/**
 * Panels with records of patients, clients and staff. Their visible text is never sent to the
 * assistant.
 */
const ALWAYS_PRIVATE = ['clio_workspace', 'opendental_workspace', 'zoho_people_workspace']

export function buildPanelReportForAssistant(
  { panel, surface, selected }: PanelSubject,
  adapters: readonly Adapter[],
  refreshPending: boolean,
): PanelReport {
  const facts = adapters.map((adapter) => adapter.facts)
  return {
    panel,
    surface,
    selected,
    views: facts
      .filter(({ view, selected: chosen, filters, draft }) => view || chosen || filters || draft)
      .slice(-MAX_VIEWS),
    draft_state_known: facts.some(({ dirty }) => typeof dirty === 'boolean'),
    has_unsaved_edits: hasAdapterWithUnsavedEdits(adapters),
    refresh_pending: refreshPending,
  }
}

export function capturePanelContent(
  report: PanelReport,
  { panel, privateContent }: PanelSubject,
  root: Element,
): PanelCapture {
  const isPrivate = privateContent || ALWAYS_PRIVATE.includes(panel)
  const text = isPrivate ? { text: '', truncated: false } : captureVisibleText(root)
  const { fields, truncated } = capturePanelFields(root)
  const { draft_state_known, has_unsaved_edits, refresh_pending, ...subject } = report
  return {
    ...subject,
    visible_text: text.text,
    fields,
    navigation: captureNavigation(root),
    truncated: text.truncated || truncated,
    content_withheld: isPrivate,
    draft_state_known,
    has_unsaved_edits,
    refresh_pending,
    coverage: COVERAGE,
  }
}
