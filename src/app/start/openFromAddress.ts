import { START_ADDRESSES } from '../panels/startAddresses.ts'
import type { Step } from './steps.ts'

/** Links into the app name the panels that are open when it appears. */
export const openFromAddress: Step = ({ panels, account }) => {
  const query = new URLSearchParams(location.search)
  const { role } = account.getState()
  const openings = START_ADDRESSES.flatMap((read) => read(query, role) ?? [])
  for (const { panel, on } of openings) panels.open(panel, on)
  if (openings.length > 0) history.replaceState(history.state, '', location.pathname)
  return () => {}
}
