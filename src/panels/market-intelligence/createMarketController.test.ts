/*
 * Drives a market controller through its public actions and checks the state that ends up in its
 * store. Each test creates its own controller, so no selection, form or opened list carries over
 * to the next. The shared `api` stands in for the server, and a test replaces one request in it
 * when timing or a particular answer matters.
 */
import { expect, test, vi } from 'vitest'
import { createMarketController } from './createMarketController.ts'
import { readOpenedList } from './records.ts'
import { getCurrentSearchTab } from './state.ts'
import { api, createManuallyAnsweredRequest } from './testMarket.ts'

test('Market Intelligence preselects the user’s own company, unless the user has already changed the selection', async () => {
  const own = createManuallyAnsweredRequest<number | null>()
  const market = createMarketController({ api: { ...api, loadOwnCompanyId: own.ask } })
  const loading = market.loadCompanies()
  await vi.waitFor(() => expect(market.store.getState().companies).toHaveLength(1))
  market.chooseCompany(null)
  // Read after the user's choice, so the later comparison only detects a change made by the late
  // answer.
  const { resetCount } = market.store.getState()
  own.answer(0, 1)
  await loading
  expect(market.store.getState()).toMatchObject({ companyId: null, resetCount })

  // Without a choice by the user, company 1 is preselected. `resetCount` stays 0, so preselection
  // doesn't count as a reset, but it does fill in the business type of the report form.
  const other = createMarketController({ api })
  await other.loadCompanies()
  expect(other.store.getState()).toMatchObject({ companyId: 1, resetCount: 0 })
  expect(other.store.getState().reports.form.businessType).toBe('Roofing')
})

test('changing the research company resets the address of a nearby search but keeps its other criteria', async () => {
  const market = createMarketController({ api })
  market.changeNearbySearchState('prospecting', {
    address: 'Oak Lane',
    goal: 'Slate roofs',
    types: ['school'],
  })
  market.changeComparisonForm({ service: 'Roofing' })
  market.chooseCompany(1)
  const { nearby, comparisonForm } = market.store.getState()
  expect(nearby.prospecting).toMatchObject({
    address: null,
    goal: 'Slate roofs',
    types: ['school'],
  })
  expect(comparisonForm.service).toBe('Roofing')
})

test('Market Intelligence: a search that the assistant starts closes the opened list', async () => {
  const loadBusinessList = async (id: number) =>
    readOpenedList({ job: { id, query_text: 'landlords' }, results: [] })!
  const market = createMarketController({ api: { ...api, loadBusinessList } })
  // `openLaunchTarget` only clears the search if `listId` isn't null, so a list must be open first
  // for this test to reach that step.
  await market.openList(3)
  await market.openLaunchTarget({ kind: 'search', query: 'roofers' })
  expect(getCurrentSearchTab(market.store.getState())).toMatchObject({
    listId: null,
    query: 'roofers',
  })
})

test('Market Intelligence: “New search” only resets the form of the current search type', () => {
  const market = createMarketController({ api })
  market.changeComparisonForm({ service: 'Roofing' })
  market.changeNearbySearchState('prospecting', { goal: 'Landlords' })
  // `resetSearchForm` picks the form by `searchType`. With another type than `nearby`, it would
  // replace the comparison form and keep the goal.
  market.chooseSearchType('nearby')
  market.resetSearchForm()
  expect(market.store.getState()).toMatchObject({
    comparisonForm: { service: 'Roofing' },
    nearby: { prospecting: { goal: '' } },
  })
})
