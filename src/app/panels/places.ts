import type { Dialog, TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'

/** A panel and what it is to be opened on, checked against each other. */
export type Opening = {
  [Id in PanelId]: { panel: Id; on?: Partial<TargetOf<Id>> }
}[PanelId]

/** Where menus, links and the assistant lead: a panel in place of the others, or a dialog over them. */
export type Place = Opening | Dialog

/** Places with several ways to them: they mean the same wherever they are named. */
export const MY_COMPANY: Opening = { panel: 'company_view', on: { companyId: 'my' } }
export const ALL_PROJECTS: Opening = { panel: 'projects', on: { mode: 'all' } }
export const MY_PROJECTS: Opening = { panel: 'projects', on: { mode: 'mine' } }
export const ALL_WEBSITES: Opening = { panel: 'website_manager', on: { initialScreen: 'chooser' } }

/** No way leads to a place that the app lacks, nor to a panel without what it needs. */
export function hasPlace({ panels, dialogs }: Pick<App, 'panels' | 'dialogs'>, place: Place) {
  if ('name' in place) return dialogs.definition(place.name) !== undefined
  const panel = panels.definition(place.panel)
  const on: Partial<Record<string, unknown>> = place.on ?? {}
  return panel !== undefined && (!panel.needs || on[panel.needs] != null)
}
