import { hasSeenTour, watchTourDismissal } from '../../../home/index.ts'
import { getSession } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** Shows the setup wizard to new users. The service calls it the "tour." */
export const welcomeUser: Step = ({ dialogs }) => {
  if (getSession().user && !hasSeenTour()) dialogs.show({ name: 'setup_wizard' })
  return watchTourDismissal()
}
