import { expect, test } from 'vitest'
import type { WidthKey } from '../../kit/panels/index.ts'
import { clampPanelWidth, getPanelLayout, parsePanelWidths, type Screen } from './panelWidths.ts'

const wide = new Set<WidthKey>(['files'])
const createDesktopScreen = (width: number): Screen => ({ width, height: 900, isTablet: false })

test.each<[string, WidthKey, Screen, Record<string, number>, number]>([
  ['is 45 % of the page by default', 'budget', createDesktopScreen(1400), {}, 630],
  [
    'is 65 % of the page if the panel is registered as wide',
    'files',
    createDesktopScreen(1400),
    {},
    910,
  ],
  ['is rounded to whole pixels', 'budget', createDesktopScreen(1366), {}, 615],
  ['is the one that the user has set', 'files', createDesktopScreen(1400), { files: 500 }, 500],
  [
    'is the default if the window is too small for the width that the user has set',
    'files',
    createDesktopScreen(1200),
    { files: 900 },
    780,
  ],
  [
    'leaves room for the conversation if the window is at least 768 px wide',
    'budget',
    createDesktopScreen(768),
    {},
    346,
  ],
  [
    'is the same for all panels on a tablet in landscape',
    'files',
    { ...createDesktopScreen(1180), isTablet: true },
    {},
    708,
  ],
  [
    'is 45 % of the page on a tablet in portrait',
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
  const getFullWidthLayout = (width: number) => ({ width, offset: 0, coversPage: true })
  const tablet = { ...createDesktopScreen(1180), isTablet: true }
  expect(getPanelLayout('files', { screen: tablet, widths: {}, expanded: 'files', wide })).toEqual(
    getFullWidthLayout(1180),
  )
  expect(
    getPanelLayout('files', {
      screen: createDesktopScreen(767),
      widths: { files: 300 },
      expanded: null,
      wide,
    }),
  ).toEqual(getFullWidthLayout(767))
})

test('dragging the edge of a panel stops before the panel or the conversation gets too narrow', () => {
  expect(clampPanelWidth(100, createDesktopScreen(1400))).toBe(240)
  expect(clampPanelWidth(1000, createDesktopScreen(1400))).toBe(938)
})

test('reading stored panel widths ignores everything that isn’t a valid width', () => {
  const stored = { files: 500, budget: 200, goals: 7000, plans: '500', help: null }
  expect(parsePanelWidths(stored)).toEqual({ files: 500 })
  expect(parsePanelWidths(null)).toEqual({})
})
