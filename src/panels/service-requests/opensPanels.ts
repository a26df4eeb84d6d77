import type { OwnHost } from '../../kit/panels/index.ts'

/** The ways from here to other panels. */

export const opensWatches = (host: OwnHost) => () =>
  host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })

export const opensIntegrations = (host: OwnHost) => () => host.open('integrations')

let revision = 0

/** Undefined for those who may not change what holds for the whole company. */
export const opensWorkflows = (host: OwnHost) =>
  host.hasTool('workflows')
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
