import type { RegisteredPanel, WidthKey } from '../../kit/panels/index.ts'

/** Below this width a panel covers the whole page. */
const SIDE_BY_SIDE = 768
const MIN_WIDTH = 240
const MAX_SHARE = 0.67
const DEFAULT_SHARE = 0.45
const WIDE_SHARE = 0.65
const TABLET_SHARE = 0.6

/** What takes most of the page beside the panels that say `wide` themselves. */
const ALSO_WIDE: readonly WidthKey[] = ['document_review_library_detail', 'code']

export const wideKeys = (panels: readonly RegisteredPanel[]): ReadonlySet<WidthKey> =>
  new Set([...ALSO_WIDE, ...panels.filter(({ wide }) => wide).map(({ id }) => id)])

export type Widths = Readonly<Partial<Record<WidthKey, number>>>

export interface Screen {
  /** Of the window, in CSS pixels. */
  width: number
  height: number
  /** A device that is touched and not a phone. */
  isTablet: boolean
}

export interface WidthFacts {
  screen: Screen
  /** What the user has dragged the panels to. */
  widths: Widths
  /** The panel that covers the whole width by request. */
  expanded: WidthKey | null
  /** Those that take most of the page at first. */
  wide: ReadonlySet<WidthKey>
}

interface PanelLayout {
  width: number
  /** How far the conversation moves aside. */
  offset: number
  /** It covers the whole width. */
  overlay: boolean
}

export function panelLayout(
  key: WidthKey,
  { screen, widths, expanded, wide }: WidthFacts,
): PanelLayout {
  const isExpanded = expanded === key
  if (isExpanded || screen.width < SIDE_BY_SIDE)
    return { width: screen.width, offset: 0, overlay: true }
  const wanted = isLandscapeTablet(screen)
    ? screen.width * TABLET_SHARE
    : (fitting(widths[key], screen) ?? screen.width * (wide.has(key) ? WIDE_SHARE : DEFAULT_SHARE))
  const width = draggedWidth(Math.round(wanted), screen)
  return { width, offset: width, overlay: false }
}

/** There all panels have one width, whatever is dragged. */
export const isLandscapeTablet = (screen: Screen) => screen.isTablet && screen.width > screen.height

/** The nearest width that leaves room for both the panel and the conversation. */
export const draggedWidth = (width: number, screen: Screen) =>
  Math.max(MIN_WIDTH, Math.min(widest(screen), width))

/** Keeps what can be a width; anything may stand in the storage. */
export function readWidths(stored: Record<string, unknown> | null): Widths {
  return Object.fromEntries(
    Object.entries(stored ?? {}).filter(
      ([, width]) => typeof width === 'number' && width >= MIN_WIDTH && width <= 6000,
    ),
  )
}

export function measureScreen(view: Window): Screen {
  const shortSide = Math.min(view.screen.width, view.screen.height)
  return {
    width: view.innerWidth,
    height: view.innerHeight,
    isTablet: shortSide >= 600 && view.matchMedia('(any-pointer: coarse)').matches,
  }
}

const widest = (screen: Screen) => Math.floor(screen.width * MAX_SHARE)

/** A width from a larger window doesn't count in a smaller one. */
const fitting = (width: number | undefined, screen: Screen) =>
  width !== undefined && width <= widest(screen) ? width : undefined
