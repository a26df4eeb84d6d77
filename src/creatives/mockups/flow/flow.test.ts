import { expect, test } from 'vitest'
import { newCreativeDocument } from '../../document/pages.ts'
import type { PrototypeFlow } from '../../document/records.ts'
import {
  addScreen,
  changeScreen,
  findSelectedScreen,
  MAX_SCREENS,
  getDefaultPrototypeFlow,
  removeScreen,
  setObjectLink,
  type LastSelection,
} from './flow.ts'

const createDocumentWithSecondPage = (width: number) => {
  const document = newCreativeDocument()
  return { ...document, pages: [{ ...document, width }] }
}

test('a new screen flow uses a narrow second page as the phone layout of its first screen', () => {
  expect(getDefaultPrototypeFlow(createDocumentWithSecondPage(390)).screens[0]).toMatchObject({
    desktop: 0,
    mobile: 1,
  })
  expect(getDefaultPrototypeFlow(createDocumentWithSecondPage(601)).screens[0]).toMatchObject({
    mobile: null,
  })
})

const createLink = (screen: string, page: number, target: string, label = '') => ({
  screen,
  page,
  object_id: 'button',
  target,
  label,
})

const FLOW: PrototypeFlow = {
  start: 'home',
  screens: [
    { id: 'home', name: 'Home', desktop: 0, tablet: 1, mobile: null },
    { id: 'offers', name: 'Offers', desktop: 2, tablet: null, mobile: null },
  ],
  links: [
    createLink('home', 0, 'offers'),
    createLink('home', 1, 'offers'),
    createLink('offers', 2, 'home'),
  ],
}

test('changing or removing a screen also removes the links that depend on it', () => {
  expect(changeScreen(FLOW, 'home', { tablet: null }).links).toHaveLength(2)
  expect(changeScreen(FLOW, 'home', { tablet: null, mobile: 1 }).links).toHaveLength(3)
  expect(removeScreen(FLOW, 'home')).toMatchObject({ start: 'offers', links: [] })
  const withoutHome = removeScreen(FLOW, 'home')
  expect(removeScreen(withoutHome, 'offers')).toBe(withoutHome)
})

test('findSelectedScreen returns the selected screen and page, or the first ones if they were removed', () => {
  const findSelectedIds = (flow: PrototypeFlow, last: LastSelection) => {
    const selection = findSelectedScreen(flow, last)
    return [selection?.screen.id, selection?.pageIndex]
  }
  const tablet = { screenId: 'home', pageIndex: 1 }
  expect(findSelectedIds(FLOW, {})).toEqual(['home', 0])
  expect(findSelectedIds(FLOW, tablet)).toEqual(['home', 1])
  expect(findSelectedIds(changeScreen(FLOW, 'home', { tablet: null }), tablet)).toEqual(['home', 0])
  expect(findSelectedIds(removeScreen(FLOW, 'home'), tablet)).toEqual(['offers', 2])
})

test('an object can have only one link, and a flow at most 12 screens', () => {
  const linked = setObjectLink(FLOW, createLink('home', 0, 'home', 'Back'))
  expect(linked.links).toHaveLength(3)
  expect(linked.links.at(-1)).toMatchObject({ target: 'home', label: 'Back' })
  let flow = FLOW
  for (let count = 0; count < 20; count++) flow = addScreen(flow, 0)
  expect(flow.screens).toHaveLength(MAX_SCREENS)
})
