import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import { START_ADDRESSES } from '../panels/startAddresses.ts'
import type { Step } from './steps.ts'

/** Links into the app name what is open when it appears. */
export const openFromAddress: Step = (app) => {
  const { panels, dialogs, account } = app
  const query = new URLSearchParams(location.search)
  const isAsked = (parameter: string) => query.get(parameter) === '1'
  const { role } = account.getState()
  const openings = START_ADDRESSES.flatMap((read) => read(query, role) ?? [])
  for (const { panel, on } of openings) panels.open(panel, on)

  // It stays in the address, so that a reload leads back to the review.
  const reviewId = Number.parseInt(query.get('review') ?? '', 10)
  if (reviewId > 0) panels.open('document_review', { reviewId })

  if (openings.length === 0) {
    if (isAsked('tour')) dialogs.show({ name: 'setup_wizard' })
    else if (isAsked('tutorials')) openPanelExclusive(app, { panel: 'tutorials' })
    else return
  }
  history.replaceState(history.state, '', location.pathname)
}
