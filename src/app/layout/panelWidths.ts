import type { RegisteredPanel, WidthKey } from '../../kit/panels/index.ts'

/** Window width, in CSS pixels, below which a panel covers the whole page. */
const SIDE_BY_SIDE = 768
const MIN_WIDTH = 240
const MAX_SHARE = 0.67
const DEFAULT_SHARE = 0.45
const WIDE_SHARE = 0.65
const TABLET_SHARE = 0.6

/**
 * Views that take most of the page by default, in addition to the panels that are registered with
 * `wide`.
 */
const WIDE_VIEWS: readonly WidthKey[] = ['document_review_library_detail', 'code']

export const getWidePanelKeys = (panels: readonly RegisteredPanel[]): ReadonlySet<WidthKey> =>
  new Set([...WIDE_VIEWS, ...panels.filter(({ wide }) => wide).map(({ id }) => id)])

export type Widths = Readonly<Partial<Record<WidthKey, number>>>

export interface Screen {
  /** Size of the window in CSS pixels. */
  width: number
  height: number
  /** Whether the device has a touch screen and isn't a phone. */
  isTablet: boolean
}

export interface WidthState {
  screen: Screen
  /** Panel widths that the user has set by dragging. */
  widths: Widths
  /** The panel that the user has expanded to the full width. */
  expanded: WidthKey | null
  /** Panels that take most of the page by default. */
  wide: ReadonlySet<WidthKey>
}

interface PanelLayout {
  width: number
  /** Width that the panel takes away from the conversation. */
  offset: number
  /** Whether the panel covers the whole page. */
  coversPage: boolean
}

export function getPanelLayout(
  key: WidthKey,
  { screen, widths, expanded, wide }: WidthState,
): PanelLayout {
  const isExpanded = expanded === key
  if (isExpanded || screen.width < SIDE_BY_SIDE)
    return { width: screen.width, offset: 0, coversPage: true }
  const preferredWidth = isLandscapeTablet(screen)
    ? screen.width * TABLET_SHARE
    : (getWidthIfItFits(widths[key], screen) ??
      screen.width * (wide.has(key) ? WIDE_SHARE : DEFAULT_SHARE))
  const width = clampPanelWidth(Math.round(preferredWidth), screen)
  return { width, offset: width, coversPage: false }
}

/** On tablets in landscape all panels have the same width, and resizing them has no effect. */
export const isLandscapeTablet = (screen: Screen) => screen.isTablet && screen.width > screen.height

/** Limits a width so that both the panel and the conversation have enough room. */
export const clampPanelWidth = (width: number, screen: Screen) =>
  Math.max(MIN_WIDTH, Math.min(getMaxPanelWidth(screen), width))

/** Returns only the valid widths, because the storage can contain anything. */
export function parsePanelWidths(stored: Record<string, unknown> | null): Widths {
  return Object.fromEntries(
    Object.entries(stored ?? {}).filter(
      ([, width]) => typeof width === 'number' && width >= MIN_WIDTH && width <= 6000,
    ),
  )
}

export function getViewportInfo(browserWindow: Window): Screen {
  const shortSide = Math.min(browserWindow.screen.width, browserWindow.screen.height)
  return {
    width: browserWindow.innerWidth,
    height: browserWindow.innerHeight,
    isTablet: shortSide >= 600 && browserWindow.matchMedia('(any-pointer: coarse)').matches,
  }
}

const getMaxPanelWidth = (screen: Screen) => Math.floor(screen.width * MAX_SHARE)

/**
 * Returns the stored width of a panel, or undefined if it was set in a larger window and is too
 * wide for this one. The default width is then used.
 */
const getWidthIfItFits = (width: number | undefined, screen: Screen) =>
  width !== undefined && width <= getMaxPanelWidth(screen) ? width : undefined
