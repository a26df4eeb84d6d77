import type { Fields } from '../../lib/read.ts'
import { getLastExportIfCurrent } from '../designs/download/exports.ts'
import type { OpenDesign } from '../designs/session/designState.ts'
import { getLastSelectedObject, getCurrentPage } from '../designs/session/objects.ts'

/**
 * Returns the IDs of the open design and of what the user has selected in it. The assistant's tools
 * need them.
 */
export function getDesignAndSelectionIds(state: OpenDesign): Fields {
  const { document, saved, viewedVersion, page } = state
  if (!document) return {}
  const { project_id, company_id } = viewedVersion?.document ?? document
  return {
    design_id: saved?.id,
    revision: viewedVersion?.revision ?? saved?.revision,
    ...(!viewedVersion && {
      object_id: getLastSelectedObject(state)?.id,
      page,
      page_title: getCurrentPage(state)?.title,
    }),
    project_id,
    company_id,
  }
}

/**
 * Returns what the assistant should know about the displayed design, which may be an earlier
 * version.
 */
export const describeDisplayedDesign = (state: OpenDesign): Fields =>
  state.viewedVersion
    ? {
        title: state.viewedVersion.document.title,
        historical_revision: state.viewedVersion.revision,
      }
    : describeOpenDesign(state)

/**
 * Returns what the assistant should know about the open design, including unsaved changes.
 * `workspace` is always null here, because only other tabs describe their content in it.
 */
export function describeOpenDesign(state: OpenDesign): Fields {
  const { document } = state
  const toJson = (value: unknown) => JSON.stringify(value ?? null)
  const page = getCurrentPage(state)
  if (!document || !page) return { workspace: null }
  const object = getLastSelectedObject(state)
  const file = getLastExportIfCurrent(state)
  const { title, motion, questionnaire, brand } = document
  return {
    motion: motion ? toJson(motion) : null,
    title,
    width: page.width,
    height: page.height,
    background: page.background,
    object_name: object?.name,
    object_text: object?.type === 'text' ? object.text : undefined,
    object_font: object?.type === 'text' ? object.font : undefined,
    object_animation: toJson(object?.animation),
    page_animation: toJson(page.animation),
    object_effects: toJson(object?.effects),
    export_file_id: file?.id,
    export_format: file?.format,
    questionnaire: toJson(questionnaire ?? {}),
    brand: toJson(brand ?? {}),
    workspace: null,
  }
}

/**
 * Returns the complete document of the open design if it has unsaved changes, so that the assistant
 * can look at them.
 */
export function getUnsavedDesignForAssistant({
  document,
  saved,
  dirty,
  viewedVersion,
}: OpenDesign): Fields | null {
  if (!document || !dirty || viewedVersion) return null
  return { design_id: saved?.id ?? 0, base_revision: saved?.revision ?? 0, document }
}
