import { expect, test } from 'vitest'
import type { WidthKey } from '../../kit/panels/index.ts'
import { clampWidth, getPanelLayout, parseWidths, type Screen } from './panelWidths.ts'

const wide = new Set<WidthKey>(['files'])
const desktop = (width: number): Screen => ({ width, height: 900, isTablet: false })

test.each<[string, WidthKey, Screen, Record<string, number>, number]>([
  ['takes 45 % of the page by default', 'budget', desktop(1400), {}, 630],
  ['takes 65 % of the page if the panel is wide', 'files', desktop(1400), {}, 910],
  ['is rounded to whole pixels', 'budget', desktop(1366), {}, 615],
  ['uses the width that the user has set', 'files', desktop(1400), { files: 500 }, 500],
  [
    'ignores the user’s width if the window is too small for it',
    'files',
    desktop(1200),
    { files: 900 },
    780,
  ],
  ['leaves room for the conversation from 768 px on', 'budget', desktop(768), {}, 346],
  [
    'is the same for all panels on a tablet in landscape',
    'files',
    { ...desktop(1180), isTablet: true },
    {},
    708,
  ],
  [
    'takes 45 % of the page on a tablet in portrait',
    'budget',
    { width: 820, height: 1180, isTablet: true },
    {},
    369,
  ],
])('the width of a panel %s', (_rule, key, screen, widths, width) => {
  const layout = getPanelLayout(key, { screen, widths, expanded: null, wide })
  expect(layout).toEqual({ width, offset: width, coversPage: false })
})

test('a panel covers the whole page when it is expanded or the window is narrow', () => {
  const covering = (width: number) => ({ width, offset: 0, coversPage: true })
  const tablet = { ...desktop(1180), isTablet: true }
  expect(getPanelLayout('files', { screen: tablet, widths: {}, expanded: 'files', wide })).toEqual(
    covering(1180),
  )
  expect(
    getPanelLayout('files', { screen: desktop(767), widths: { files: 300 }, expanded: null, wide }),
  ).toEqual(covering(767))
})

test('dragging the edge of a panel stops before the panel or the conversation gets too narrow', () => {
  expect(clampWidth(100, desktop(1400))).toBe(240)
  expect(clampWidth(1000, desktop(1400))).toBe(938)
})

test('reading stored panel widths ignores everything that isn’t a valid width', () => {
  const stored = { files: 500, budget: 200, goals: 7000, plans: '500', help: null }
  expect(parseWidths(stored)).toEqual({ files: 500 })
  expect(parseWidths(null)).toEqual({})
})
