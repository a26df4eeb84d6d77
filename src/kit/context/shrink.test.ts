import { expect, test } from 'vitest'
import { byteLength, cutText } from '../../lib/text.ts'
import type { PanelCapture } from './report.ts'
import { stringifyWithinLimit } from './shrink.ts'

const LIMIT = 8000

test('shortening fifty large snapshots gives the same result as measuring them after each removed piece', () => {
  const random = createRandom(7)
  for (let count = 0; count < 50; count++) {
    const snapshot = { panels: [1, 2, 3].map(() => createLargeCapture(random)) }
    const written = stringifyWithinLimit(structuredClone(snapshot), LIMIT)
    expect(byteLength(written)).toBeLessThanOrEqual(LIMIT)
    expect(written).toBe(shortenStepByStep(snapshot))
    expect(written).not.toMatch(/\\ud[89a-f]/)
  }
})

test('a snapshot that is one byte too long loses the last navigation entry of its oldest panel', () => {
  const snapshot = {
    panels: [createLargeCapture(createRandom(1)), createLargeCapture(createRandom(2))],
  }
  const size = byteLength(JSON.stringify(snapshot))
  const [first, second] = snapshot.panels
  const shrunk = {
    panels: [{ ...first, truncated: true, navigation: first?.navigation.slice(0, -1) }, second],
  }
  expect(stringifyWithinLimit(structuredClone(snapshot), size)).toBe(JSON.stringify(snapshot))
  expect(stringifyWithinLimit(structuredClone(snapshot), size - 1)).toBe(JSON.stringify(shrunk))
})

test('a snapshot with nothing left to remove is returned in full, even if it is too long', () => {
  const bare = {
    ...createLargeCapture(createRandom(3)),
    visible_text: '',
    navigation: [],
    fields: [],
    views: [],
  }
  const snapshot = { panels: [{ ...bare, selected: { notes: 'x'.repeat(LIMIT) } }] }
  expect(stringifyWithinLimit(structuredClone(snapshot), LIMIT)).toBe(JSON.stringify(snapshot))
})

/** The same rule in its simplest form: remove one piece, then measure everything again. */
function shortenStepByStep(snapshot: { panels: PanelCapture[] }): string {
  for (;;) {
    const text = JSON.stringify(snapshot)
    const panel = snapshot.panels.find(
      ({ navigation, fields, visible_text, views }) =>
        navigation.length + fields.length + visible_text.length + views.length > 0,
    )
    if (byteLength(text) <= LIMIT || !panel) return text
    panel.truncated = true
    const { length } = panel.visible_text
    if (panel.navigation.length > 0) panel.navigation.pop()
    else if (length > 0)
      panel.visible_text = cutText(panel.visible_text, Math.max(0, length - 1000))
    else if (panel.fields.length > 0) panel.fields.pop()
    else panel.views.pop()
  }
}

function createLargeCapture(random: () => number): PanelCapture {
  const some = <Item>(most: number, make: () => Item) =>
    Array.from({ length: 1 + Math.floor(random() * most) }, make)
  const words = (most: number) =>
    some(most, () => WORDS[Math.floor(random() * WORDS.length)]).join(' ')
  const text = words(2000)
  return {
    panel: 'files',
    surface: 'slideout',
    selected: {},
    views: some(4, () => ({ view: words(3), filters: { search: words(20) } })),
    visible_text: cutText(text, 6000),
    fields: some(15, () => ({
      label: words(3),
      section: '',
      display_order: 0,
      in_view: true,
      value: words(30),
      selected_label: '',
      type: 'text',
      disabled: false,
      read_only: false,
      value_truncated: false,
      saved_state: 'not_verified' as const,
    })),
    navigation: some(12, () => ({
      label: words(4),
      kind: 'button',
      selected: false,
      expanded: false,
      disabled: false,
    })),
    truncated: random() > 0.5,
    content_withheld: false,
    draft_state_known: false,
    has_unsaved_edits: false,
    refresh_pending: false,
    coverage: 'rendered_text_audited_fields_and_explicit_views_not_images_or_embedded_documents',
  }
}

const WORDS = [
  'roof',
  '🙂',
  '👩‍🔧🏠',
  'größer',
  '"quoted"',
  'two\nlines',
  '見積',
  '\u0001',
  'a\\b',
  '🇩🇰',
]

function createRandom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}
