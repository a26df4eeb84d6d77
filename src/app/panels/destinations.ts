import type { Dialog, PanelNames, RegisteredPanel, TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'

/**
 * A panel and the target to open it with, such as a record. The type makes sure that the target
 * fits the panel.
 */
export type PanelDestination = {
  [Id in PanelId]: { panel: Id; target?: Partial<TargetOf<Id>> }
}[PanelId]

/**
 * What menus, links and the assistant can open: a panel, which replaces all others, or a dialog on
 * top of them.
 */
export type Destination = PanelDestination | Dialog

export const isDialog = (destination: Destination): destination is Dialog => 'name' in destination

/** Panels that several parts of the app link to. */
export const MY_COMPANY: PanelDestination = { panel: 'company_view', target: { companyId: 'my' } }
export const ALL_PROJECTS: PanelDestination = { panel: 'projects', target: { mode: 'all' } }
export const MY_PROJECTS: PanelDestination = { panel: 'projects', target: { mode: 'mine' } }

/**
 * Returns the panel with the given name. The assistant, the dashboard and URLs each have their own
 * names.
 */
export function findPanelDestinationByName(
  panels: readonly RegisteredPanel[],
  namespace: keyof PanelNames,
  name: string,
): PanelDestination | undefined {
  const panel = panels.find(({ names }) => [names?.[namespace]].flat().includes(name))
  return panel && ({ panel: panel.id } as PanelDestination)
}

/**
 * Returns whether a destination can be opened. Some panels need a target, such as a record. Not
 * every account can use the Creatives panel, but everyone can open designs there that are shared in
 * a project.
 */
export function canOpenDestination(
  { panels, account }: Pick<App, 'panels' | 'account'>,
  destination: Destination,
) {
  if (isDialog(destination)) return true
  if (
    destination.panel === 'creatives' &&
    !destination.target?.selection &&
    !account.getState().creativesAvailable
  )
    return false
  const needs = panels.getDefinition(destination.panel)?.requiredTargetKey
  const target: Partial<Record<string, unknown>> = destination.target ?? {}
  return !needs || target[needs] != null
}
