import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import { START_ADDRESSES } from '../panels/startAddresses.ts'
import type { App } from '../state/app.ts'
import type { Step } from './steps.ts'

/**
 * Links into the app name what is open when it appears. Beside a panel or an introduction nothing
 * else in the address counts: the conversation is the one that this tab had open last.
 */
export const openFromAddress: Step = (app) => {
  const query = new URLSearchParams(location.search)
  if (openPanels(app, query) || openIntroduction(app, query))
    history.replaceState(history.state, '', location.pathname)
  // It stays in the address, so that a reload leads back to the review.
  else openReview(app, query)
}

function openPanels({ panels, account }: App, query: URLSearchParams): boolean {
  const { role } = account.getState()
  const openings = START_ADDRESSES.flatMap((read) => read(query, role) ?? [])
  for (const { panel, on } of openings) panels.open(panel, on)
  return openings.length > 0
}

function openIntroduction(app: App, query: URLSearchParams): boolean {
  const isAsked = (parameter: string) => query.get(parameter) === '1'
  if (isAsked('tour')) app.dialogs.show({ name: 'setup_wizard' })
  else if (isAsked('tutorials')) openPanelExclusive(app, { panel: 'tutorials' })
  else return false
  return true
}

function openReview({ panels }: App, query: URLSearchParams) {
  const reviewId = Number.parseInt(query.get('review') ?? '', 10)
  if (reviewId > 0) panels.open('document_review', { reviewId })
}
