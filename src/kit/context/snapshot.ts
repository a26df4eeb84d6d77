import { getByteLength, shortenText } from '../../lib/text.ts'
import type { IntegrationObservation, PanelFacts } from './facts.ts'
import type { Observations, Recall } from './observations.ts'
import { MAX_VISUAL_BYTES, type PreviewHolder } from './preview.ts'
import type { PanelCapture, PanelReport } from './report.ts'
import { stringifySnapshotWithinLimit } from './shrink.ts'

export interface OpenPanel {
  report(): PanelReport
  /**
   * Returns what the panel currently shows, including its text and fields. This reads the DOM, so
   * only call it when a message is sent.
   */
  capture(): PanelCapture
  /**
   * Shows a notice that nothing else was opened because of unsaved edits. It disappears when there
   * are no edits and `hasUnsavedInput()` is false.
   */
  showUnsavedNotice?(hasUnsavedInput: () => boolean): void
  /** Reloads the displayed data, unless there are unsaved edits. */
  refresh?(): void
}

/** Data about the open panels that is sent to the assistant. */
interface PanelContext {
  schema: 'qv_panel_context_v1'
  capabilities: string[]
  /**
   * Identifies the user's latest navigation. The service sends it back, so that the app can ignore
   * a request to open something if the user has navigated since.
   */
  navigation_token: string
  thread_id: number | null
  captured_at_ms: number
  panels: (PanelCapture & Recall)[]
}

/** JSON texts that tell the assistant what is on screen. They are sent with a message. */
export interface PanelContextTexts {
  context: string
  visualDraft?: string
  visualPreview?: string
}

export interface SnapshotPorts {
  /** All open panels, in the order in which they were opened. */
  openPanels: ReadonlySet<OpenPanel>
  observations: Pick<Observations, 'record' | 'getRecallStatus'>
  preview: Pick<PreviewHolder, 'getPreviewJson'>
  isPhone(): boolean
}

const MAX_PANELS = 3
const MAX_BYTES = 46_000
const MAX_RECORDS = 20
const MAX_SOURCES = 30
const MAX_RECORD_TEXT = 500

const CAPABILITIES = [
  'workbench_v1',
  'interactive_preview_v1',
  'workspace_navigation_v1',
  'workspace_navigation_v2',
  'document_review_library_v1',
  'email_inbox_v1',
  'calendar_workspace_v1',
  'integration_workspace_v1',
  'integration_workspace_v2',
  'integration_workspace_v3',
  'integration_workspace_v4',
  'integration_workspace_v5',
  'zoho_people_workspace_v1',
  'creative_media_v1',
  'feature_greetings_v1',
]

export function createOpenPanelsSnapshotBuilder({
  openPanels,
  observations,
  preview,
  isPhone,
}: SnapshotPorts) {
  return {
    build(threadId: number | null, navigationToken = ''): PanelContextTexts {
      const captures = [...openPanels].slice(-MAX_PANELS).map((panel) => panel.capture())
      const visualDraft = stringifyUnsavedDesign(captures)
      const visualPreview = preview.getPreviewJson(threadId)
      const snapshot: PanelContext = {
        schema: 'qv_panel_context_v1',
        capabilities: CAPABILITIES.filter((name) => name !== 'creative_media_v1' || !isPhone()),
        navigation_token: navigationToken,
        thread_id: threadId || null,
        captured_at_ms: Date.now(),
        panels: captures.map((capture) => {
          // The service stores the complete records separately. The snapshot only contains the
          // first ones, and the ID by which the assistant can look up the others.
          observations.record(capture)
          return {
            ...capture,
            views: capture.views.map(trimViewObservation),
            ...observations.getRecallStatus(capture),
          }
        }),
      }
      return {
        context: stringifySnapshotWithinLimit(snapshot, MAX_BYTES),
        ...(visualDraft && { visualDraft }),
        ...(visualPreview && { visualPreview }),
      }
    },
    hasUnsavedEdits: () => [...openPanels].some((panel) => panel.report().has_unsaved_edits),
    /**
     * Shows a notice in each panel with unsaved input. `hasUnsavedInput` also finds input in forms
     * that aren't displayed, which `has_unsaved_edits` misses.
     */
    showUnsavedNotices(hasUnsavedInput: (panel: string) => boolean) {
      for (const open of openPanels) {
        const { panel, has_unsaved_edits: hasEdits } = open.report()
        if (hasEdits || hasUnsavedInput(panel))
          open.showUnsavedNotice?.(() => hasUnsavedInput(panel))
      }
    },
  }
}

function trimViewObservation(view: PanelFacts): PanelFacts {
  return view.observation ? { ...view, observation: trimObservation(view.observation) } : view
}

/** Shortens the records of a panel that are sent with a message. */
function trimObservation(observation: IntegrationObservation): IntegrationObservation {
  const { records, sources, truncated } = observation
  const isTextTooLong = (value: unknown) =>
    typeof value === 'string' && value.length > MAX_RECORD_TEXT
  return {
    ...observation,
    records: records.slice(0, MAX_RECORDS).map(shortenRecordTexts),
    ...(sources && { sources: sources.slice(0, MAX_SOURCES) }),
    truncated:
      truncated === true ||
      records.length > MAX_RECORDS ||
      records.some((record) => Object.values(record).some(isTextTooLong)),
  }
}

const shortenRecordTexts = (record: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(record).map(([name, value]) => [
      name,
      typeof value === 'string' ? shortenText(value, MAX_RECORD_TEXT) : value,
    ]),
  )

/**
 * Returns the unsaved design on the canvas of the Creatives panel as JSON, without its images. Null
 * if there is none.
 */
function stringifyUnsavedDesign(captures: readonly PanelCapture[]): string | null {
  let text: string | null = null
  for (const { panel, views } of captures) {
    if (panel !== 'creatives') continue
    for (const { visualDraft } of views) {
      try {
        const draft = visualDraft?.()
        if (draft) text = stringifyDraftIfSmallEnough(draft) ?? text
      } catch {
        // If the design can't be read, send the message without it.
      }
    }
  }
  return text
}

function stringifyDraftIfSmallEnough(draft: Record<string, unknown>): string | null {
  const text = JSON.stringify({ schema: 'qv_visual_draft_v1', ...draft }, (name, value: unknown) =>
    name === 'image' ? undefined : value,
  )
  return getByteLength(text) <= MAX_VISUAL_BYTES ? text : null
}
