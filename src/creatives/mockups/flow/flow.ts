import { createUuid } from '../../../lib/ids.ts'
import { getPages } from '../../document/pages.ts'
import type {
  CreativeDocument,
  PrototypeFlow,
  PrototypeLink,
  PrototypeScreen,
} from '../../document/records.ts'

export const MAX_SCREENS = 12

export const FLOW_HINT =
  'Use artboards as screens or states, choose their responsive layouts, then link objects. Buttons only navigate the prototype.'

/**
 * If the second page of a design is at most this wide, in pixels, it becomes the phone layout of
 * the first screen.
 */
const PHONE_WIDTH = 600

export function getDefaultPrototypeFlow(document: CreativeDocument): PrototypeFlow {
  const second = getPages(document)[1]
  const mobile = second && second.width <= PHONE_WIDTH ? 1 : null
  return {
    start: 'screen-1',
    screens: [{ id: 'screen-1', name: 'Home', desktop: 0, tablet: null, mobile }],
    links: [],
  }
}

/** Returns the pages that a screen shows on computers, tablets and phones, without duplicates. */
export const getScreenPageIndexes = ({ desktop, tablet, mobile }: PrototypeScreen): number[] => [
  ...new Set([desktop, tablet, mobile].filter((pageIndex) => pageIndex !== null)),
]

/**
 * The screen of a clickable mockup whose links the user is editing, and the index of the design
 * page on which they are edited. A screen can have different pages for computers, tablets and
 * phones.
 */
export interface SelectedScreen {
  screen: PrototypeScreen
  pageIndex: number
}

/** What the user selected last. It may no longer exist. */
export interface LastSelection {
  screenId?: string
  pageIndex?: number
}

/**
 * Returns the screen and page that the user selected last, or the first ones if they no longer
 * exist.
 */
export function findSelectedScreen(
  { screens, start }: PrototypeFlow,
  last: LastSelection,
): SelectedScreen | null {
  const findScreen = (screenId?: string) => screens.find(({ id }) => id === screenId)
  const screen = findScreen(last.screenId) ?? findScreen(start) ?? screens[0]
  if (!screen) return null
  const pageIndexes = getScreenPageIndexes(screen)
  const pageIndex = pageIndexes.find((index) => index === last.pageIndex) ?? pageIndexes[0] ?? 0
  return { screen, pageIndex }
}

export function addScreen(flow: PrototypeFlow, desktopPageIndex: number): PrototypeFlow {
  if (flow.screens.length >= MAX_SCREENS) return flow
  const name = `Screen ${flow.screens.length + 1}`
  const screen = { id: createUuid(), name, desktop: desktopPageIndex, tablet: null, mobile: null }
  return { ...flow, screens: [...flow.screens, screen] }
}

/**
 * Changes a screen of a clickable mockup. If the screen no longer shows a page, the links on that
 * page are removed.
 */
export function changeScreen(
  flow: PrototypeFlow,
  id: string,
  changes: Partial<PrototypeScreen>,
): PrototypeFlow {
  const screens = flow.screens.map((screen) =>
    screen.id === id ? { ...screen, ...changes } : screen,
  )
  const changedScreen = screens.find((screen) => screen.id === id)
  const pageIndexes = changedScreen ? getScreenPageIndexes(changedScreen) : []
  const links = flow.links.filter(({ screen, page }) => screen !== id || pageIndexes.includes(page))
  return { ...flow, screens, links }
}

export function removeScreen(flow: PrototypeFlow, id: string): PrototypeFlow {
  const screens = flow.screens.filter((screen) => screen.id !== id)
  const [first] = screens
  if (!first) return flow
  return {
    start: flow.start === id ? first.id : flow.start,
    screens,
    links: flow.links.filter(({ screen, target }) => screen !== id && target !== id),
  }
}

const isLinkFromSameObject = (one: PrototypeLink, other: PrototypeLink) =>
  one.screen === other.screen && one.page === other.page && one.object_id === other.object_id

/**
 * Adds a link to an object in a clickable mockup. Replaces an existing one, because an object can
 * only have one link.
 */
export const setObjectLink = (flow: PrototypeFlow, link: PrototypeLink): PrototypeFlow => ({
  ...flow,
  links: [...flow.links.filter((other) => !isLinkFromSameObject(other, link)), link],
})

export const removeLink = (flow: PrototypeFlow, link: PrototypeLink): PrototypeFlow => ({
  ...flow,
  links: flow.links.filter((other) => !isLinkFromSameObject(other, link)),
})
