import type { OwnHost } from '../../kit/panels/index.ts'
import { getSession } from '../../lib/session.ts'

/** The functions below each return a function that opens another panel. */

export const createPriorityWatchSettingsOpener = (host: OwnHost) => () =>
  host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })

export const createIntegrationsOpener = (host: OwnHost) => () => host.open('integrations')

/** Increased each time, so that the same section opens again if the user has collapsed it. */
let revision = 0

/**
 * Returns a function that opens the company-wide request settings in the Workflows panel, or
 * undefined if the user isn't an administrator. It also works if Workflows is hidden in the menu,
 * because its workflows keep running.
 */
export const getWorkflowsOpenerForAdmins = (host: OwnHost) =>
  getSession().role === 'admin'
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
