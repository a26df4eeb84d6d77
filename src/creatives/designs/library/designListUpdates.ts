import { createListSynchronizer } from '../../createListSynchronizer.ts'
import type { CreativeDesign, DesignSummary } from '../../document/records.ts'

const { subscribe, show, hide } = createListSynchronizer<DesignSummary>()

export const subscribeToDesigns = subscribe

export const showSavedDesignInLists = ({ id, revision, document }: CreativeDesign): void => {
  const { title, company_id, project_id, interactive } = document
  show({ id, revision, title, company_id, project_id, has_interactive: Boolean(interactive) })
}

export const removeFromDesignLists = hide
