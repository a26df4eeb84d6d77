import { hasSeenTour, watchTourDismissal } from '../../../home/index.ts'
import { session } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** Shows the setup wizard to new users. */
export const welcomeUser: Step = ({ dialogs }) => {
  if (session().user && !hasSeenTour()) dialogs.show({ name: 'setup_wizard' })
  return watchTourDismissal()
}
