import { createShownList } from '../../createShownList.ts'
import type { CreativeDesign, DesignSummary } from '../../document/records.ts'

const { subscribe, show, hide } = createShownList<DesignSummary>()

export const subscribeToDesigns = subscribe

export const showDesign = ({ id, revision, document }: CreativeDesign): void =>
  show({ id, revision, title: document.title, has_interactive: Boolean(document.interactive) })

export const hideDesign = hide
