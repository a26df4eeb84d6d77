import type { OwnHost } from '../../kit/panels/index.ts'

/** The ways from here to other panels. */

export const watchesOf = (host: OwnHost) => () =>
  host.open('profile', { initialTab: 'email', initialSection: 'priority_watches' })

export const integrationsOf = (host: OwnHost) => () => host.open('integrations')

let revision = 0

/** Undefined for those who may not change what holds for the whole company. */
export const workflowsOf = (host: OwnHost) =>
  host.hasTool('workflows')
    ? (section: string) =>
        host.open('workflows', { initialSettingsFocus: { section, revision: ++revision } })
    : undefined
