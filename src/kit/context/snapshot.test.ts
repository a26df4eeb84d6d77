import { expect, test, vi } from 'vitest'
import type { PanelFacts } from './facts.ts'
import { parseInteractivePreviewState } from './parseInteractivePreviewState.ts'
import { createInteractivePreviewStore } from './preview.ts'
import type { PanelCapture } from './report.ts'
import { createOpenPanelsSnapshotBuilder, type OpenPanel } from './snapshot.ts'

test('a message to the assistant describes the three panels that were opened last, and includes the ID of its conversation', () => {
  const { build, record } = createPage(
    ['files', 'plans', 'goals', 'memory'].map((panel) => createOpenPanel(panel)),
  )
  const snapshot = build(12, '4')
  expect(snapshot).toMatchObject({
    schema: 'qv_panel_context_v1',
    thread_id: 12,
    navigation_token: '4',
  })
  expect(snapshot.panels.map(({ panel }) => panel)).toEqual(['plans', 'goals', 'memory'])
  expect(snapshot.panels[0]).toMatchObject({ observation_id: null, recall_status: 'not_recorded' })
  expect(record).toHaveBeenCalledTimes(3)
  expect(createPage([]).build(0)).toMatchObject({
    thread_id: null,
    navigation_token: '',
    panels: [],
  })
})

test('the context of large panels is valid JSON within the size limit, even for the fiftieth message', () => {
  const views = ['🙂'.repeat(9000), 'é'.repeat(20_000), 'week'].map((view) => ({ view }))
  const { texts } = createPage([createOpenPanel('files', views), createOpenPanel('plans', views)])
  for (let count = 1; count <= 50; count++) {
    const { context } = texts(count)
    expect(Buffer.byteLength(context)).toBeLessThanOrEqual(46_000)
    expect(JSON.parse(context)).toMatchObject({
      schema: 'qv_panel_context_v1',
      thread_id: count,
      panels: [
        { panel: 'files', views: [], truncated: true },
        { panel: 'plans', views: views.slice(0, 1), truncated: true },
      ],
    })
  }
})

test('the assistant isn’t offered the image tools on phones', () => {
  expect(createPage([], false).build(1).capabilities).toHaveLength(15)
  const offered = createPage([], true).build(1).capabilities
  expect(offered).toHaveLength(14)
  expect(offered).not.toContain('creative_media_v1')
})

test('hasUnsavedEdits checks all open panels, not only the three that were opened last', () => {
  const panels = ['files', 'plans', 'goals', 'memory'].map((panel) => createOpenPanel(panel))
  expect(createPage(panels).hasUnsavedEdits()).toBe(false)
  expect(createPage([createOpenPanel('files', [], true), ...panels]).hasUnsavedEdits()).toBe(true)
})

test('a message includes only the first records of a panel, but all of them are stored for later lookup', () => {
  const records = Array.from({ length: 21 }, () => ({ id: 1, name: `${'x'.repeat(499)}🙂` }))
  const whole = { kind: 'calendar', label: 'Week', total: 21, coverage: 'All.' } as const
  const { build, record } = createPage([
    createOpenPanel('calendar', [{ observation: { ...whole, records } }]),
  ])
  const seen = build(1).panels[0]?.views[0]?.observation
  expect(seen).toMatchObject({ ...whole, truncated: true })
  expect(seen?.records).toHaveLength(20)
  expect(seen?.records[0]).toEqual({ id: 1, name: 'x'.repeat(499) })
  expect(record.mock.calls[0]?.[0].views[0]?.observation?.records).toBe(records)
})

test('a message includes the design that is open in the editor, but without its images, and leaves out designs that are too large or can’t be read', () => {
  const layer = { image: 'data:…', text: 'Sale' }
  const views: PanelFacts[] = [
    { view: 'editor', visualDraft: () => ({ design_id: 3, document: { layers: [layer] } }) },
    { view: 'huge', visualDraft: () => ({ document: 'x'.repeat(524_288) }) },
    { view: 'none', visualDraft: () => null },
    {
      view: 'broken',
      visualDraft: () => {
        throw new Error('Not ready')
      },
    },
  ]
  const { visualDraft } = createPage([createOpenPanel('creatives', views)]).texts(1)
  expect(visualDraft).toBe(
    '{"schema":"qv_visual_draft_v1","design_id":3,"document":{"layers":[{"text":"Sale"}]}}',
  )
  expect(createPage([createOpenPanel('files', views)]).texts(1)).not.toHaveProperty('visualDraft')
})

test('an interactive preview is only sent with messages of its own conversation', () => {
  const preview = createInteractivePreviewStore()
  const held = { html: '<p>Hi</p>', width: 100, height: 700.5 }
  preview.set(12, held)
  preview.set('12' as never, null)
  preview.set(0, null)
  expect(preview.getPreviewJson(13)).toBeNull()
  expect(preview.getPreviewJson(12)).toBe(
    '{"schema":"qv_visual_preview_v1","thread_id":12,"html":"<p>Hi</p>","width":240,"height":701}',
  )
  preview.set(13, { ...held, html: 'é'.repeat(262_145) })
  expect(preview.getPreviewJson(12)).toBeNull()
})

test('the state of an interactive preview is only read from messages of the right type', () => {
  const type = 'qv:interactive-preview-state'
  expect(parseInteractivePreviewState({ type: 'other', text: 'x' })).toBeNull()
  expect(parseInteractivePreviewState(null)).toBeNull()
  expect(parseInteractivePreviewState({ type, text: 7, error: `${'e'.repeat(299)}🙂` })).toEqual({
    text: '',
    controls: '',
    lastAction: '',
    error: 'e'.repeat(299),
  })
})

interface Snapshot {
  capabilities: string[]
  panels: PanelCapture[]
}

function createPage(panels: OpenPanel[], isPhone = false) {
  const record = vi.fn<(capture: { views: PanelFacts[] }) => void>()
  const { build, hasUnsavedEdits } = createOpenPanelsSnapshotBuilder({
    openPanels: new Set(panels),
    observations: {
      record,
      getRecallStatus: () => ({ observation_id: null, recall_status: 'not_recorded' }),
    },
    preview: createInteractivePreviewStore(),
    isPhone: () => isPhone,
  })
  const read = (...args: Parameters<typeof build>) => JSON.parse(build(...args).context) as Snapshot
  return { texts: build, build: read, hasUnsavedEdits, record }
}

function createOpenPanel(
  panel: string,
  views: PanelFacts[] = [],
  has_unsaved_edits = false,
): OpenPanel {
  const capture = {
    panel,
    views,
    has_unsaved_edits,
    visible_text: '',
    fields: [],
    navigation: [],
    truncated: false,
  }
  return { report: () => capture as never, capture: () => ({ ...capture }) as never }
}
