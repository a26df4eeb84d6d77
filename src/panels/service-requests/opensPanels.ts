import type { OwnHost } from '../../kit/panels/index.ts'
import { session } from '../../lib/session.ts'

/** The ways from here to other panels. */

export const opensWatches = (host: OwnHost) => () =>
  host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })

export const opensIntegrations = (host: OwnHost) => () => host.open('integrations')

let revision = 0

/**
 * Only administrators may change what holds for the whole company. Who has hidden Workflows in the menu
 * still finds its settings here: what they are about goes on.
 */
export const opensWorkflows = (host: OwnHost) =>
  session().role === 'admin'
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
