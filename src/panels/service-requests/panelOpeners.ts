import type { OwnHost } from '../../kit/panels/index.ts'
import { session } from '../../lib/session.ts'

/** Each of these returns a function that opens another panel. */

export const createPriorityWatchOpener = (host: OwnHost) => () =>
  host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })

export const createIntegrationsOpener = (host: OwnHost) => () => host.open('integrations')

let revision = 0

/**
 * Opens the company-wide settings. Undefined for users who aren't administrators. It works even if
 * the user has hidden Workflows in their menu, because the workflows keep running.
 */
export const createWorkflowsOpener = (host: OwnHost) =>
  session().role === 'admin'
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
