import type { Dialog, PanelNames, RegisteredPanel, TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'

/** A panel and what it is to be opened on, checked against each other. */
export type Opening = {
  [Id in PanelId]: { panel: Id; target?: Partial<TargetOf<Id>> }
}[PanelId]

/** Where menus, links and the assistant lead: a panel in place of the others, or a dialog over them. */
export type Destination = Opening | Dialog

/** Places with several ways to them: they mean the same wherever they are named. */
export const MY_COMPANY: Opening = { panel: 'company_view', target: { companyId: 'my' } }
export const ALL_PROJECTS: Opening = { panel: 'projects', target: { mode: 'all' } }
export const MY_PROJECTS: Opening = { panel: 'projects', target: { mode: 'mine' } }

/** The panel whose registration says that it is called so. */
export function findPanelByName(
  panels: readonly RegisteredPanel[],
  by: keyof PanelNames,
  name: string,
): Opening | undefined {
  const panel = panels.find(({ names }) => [names?.[by]].flat().includes(name))
  return panel && ({ panel: panel.id } as Opening)
}

/**
 * No way leads to a panel without what it needs, nor to the studio of an account without one. What a
 * project shares from a studio opens for everybody.
 */
export function canOpen(
  { panels, account }: Pick<App, 'panels' | 'account'>,
  destination: Destination,
) {
  if ('name' in destination) return true
  if (
    destination.panel === 'creatives' &&
    !destination.target?.selection &&
    !account.getState().creativesAvailable
  )
    return false
  const needs = panels.definition(destination.panel)?.needs
  const target: Partial<Record<string, unknown>> = destination.target ?? {}
  return !needs || target[needs] != null
}
