import { expect, test } from 'vitest'
import { getByteLength, shortenText } from '../../lib/text.ts'
import type { PanelCapture } from './report.ts'
import { stringifySnapshotWithinLimit } from './shrink.ts'

const LIMIT = 8000

test('the fast way to shorten a large panel snapshot gives the same result as a simple step-by-step one', () => {
  const random = createRandom(7)
  for (let count = 0; count < 50; count++) {
    const snapshot = { panels: [1, 2, 3].map(() => createLargeCapture(random)) }
    const written = stringifySnapshotWithinLimit(structuredClone(snapshot), LIMIT)
    expect(getByteLength(written)).toBeLessThanOrEqual(LIMIT)
    expect(written).toBe(shortenStepByStep(snapshot))
    expect(written).not.toMatch(/\\ud[89a-f]/)
  }
})

test('a panel snapshot that is one byte too long loses the last navigation entry of its oldest panel', () => {
  const snapshot = {
    panels: [createLargeCapture(createRandom(1)), createLargeCapture(createRandom(2))],
  }
  const size = getByteLength(JSON.stringify(snapshot))
  const [first, second] = snapshot.panels
  const shrunk = {
    panels: [{ ...first, truncated: true, navigation: first?.navigation.slice(0, -1) }, second],
  }
  expect(stringifySnapshotWithinLimit(structuredClone(snapshot), size)).toBe(
    JSON.stringify(snapshot),
  )
  expect(stringifySnapshotWithinLimit(structuredClone(snapshot), size - 1)).toBe(
    JSON.stringify(shrunk),
  )
})

test('a panel snapshot with nothing left to remove is returned in full, even if it is too long', () => {
  const bare = {
    ...createLargeCapture(createRandom(3)),
    visible_text: '',
    navigation: [],
    fields: [],
    views: [],
  }
  const snapshot = { panels: [{ ...bare, selected: { notes: 'x'.repeat(LIMIT) } }] }
  expect(stringifySnapshotWithinLimit(structuredClone(snapshot), LIMIT)).toBe(
    JSON.stringify(snapshot),
  )
})

/** Slow reference implementation: removes one piece, then measures the whole JSON again. */
function shortenStepByStep(snapshot: { panels: PanelCapture[] }): string {
  for (;;) {
    const text = JSON.stringify(snapshot)
    const panel = snapshot.panels.find(
      ({ navigation, fields, visible_text, views }) =>
        navigation.length + fields.length + visible_text.length + views.length > 0,
    )
    if (getByteLength(text) <= LIMIT || !panel) return text
    panel.truncated = true
    const { length } = panel.visible_text
    if (panel.navigation.length > 0) panel.navigation.pop()
    else if (length > 0)
      panel.visible_text = shortenText(panel.visible_text, Math.max(0, length - 1000))
    else if (panel.fields.length > 0) panel.fields.pop()
    else panel.views.pop()
  }
}

function createLargeCapture(random: () => number): PanelCapture {
  const makeSome = <Item>(most: number, make: () => Item) =>
    Array.from({ length: 1 + Math.floor(random() * most) }, make)
  const makeWords = (most: number) =>
    makeSome(most, () => WORDS[Math.floor(random() * WORDS.length)]).join(' ')
  const text = makeWords(2000)
  return {
    panel: 'files',
    surface: 'slideout',
    selected: {},
    views: makeSome(4, () => ({ view: makeWords(3), filters: { search: makeWords(20) } })),
    visible_text: shortenText(text, 6000),
    fields: makeSome(15, () => ({
      label: makeWords(3),
      section: '',
      display_order: 0,
      in_view: true,
      value: makeWords(30),
      selected_label: '',
      type: 'text',
      disabled: false,
      read_only: false,
      value_truncated: false,
      saved_state: 'not_verified' as const,
    })),
    navigation: makeSome(12, () => ({
      label: makeWords(4),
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
