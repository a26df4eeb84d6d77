import type { OwnHost } from '../../kit/panels/index.ts'
import type { Role } from '../../lib/session.ts'

/** The ways from here to other panels; undefined where the app has no such place. */

export const watchesOf = (host: OwnHost) =>
  host.offers('profile')
    ? () => host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })
    : undefined

export const integrationsOf = (host: OwnHost) =>
  host.offers('integrations') ? () => host.open('integrations') : undefined

let revision = 0

/** Only administrators may change what holds for the whole company. */
export const workflowsOf = (host: OwnHost, role: Role) =>
  host.offers('workflows') && role === 'admin'
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
