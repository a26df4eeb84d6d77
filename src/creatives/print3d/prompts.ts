import { shortenText } from '../../lib/text.ts'
import { getSourcePictureId, type Prototype } from './prototype.ts'

export const PLAN_PROMPT =
  'Help me plan a prototype. Ask about its purpose, shape and measurements before saving or exporting anything.'

export const getPrototypeIdeaPrompt = (id: number, revision: number): string =>
  `Help me develop saved Quorvin prototype #${id}, revision ${revision}. Read its design brief and attached references first. Focus on the object design and intended use. Unknown dimensions are okay during concept work; ask only about what matters next. Printer, material, slicer and build space come later. Discuss first; do not generate or export yet.`

export function getPrintSettingsPrompt(
  savedPrototype: { id: number; revision: number } | null,
  isDirty: boolean,
): string {
  const subject = savedPrototype ? savedPrototype.id : '(unsaved concept)'
  const firstStep = savedPrototype
    ? `Read saved revision ${savedPrototype.revision} first.`
    : 'Discuss only; the design is not saved yet.'
  const unsaved = isDirty ? 'The panel has unsaved changes: do not edit or export.' : ''
  return `Help me choose production settings for Quorvin prototype ${subject}. ${firstStep} Ask about printer, material, intended use and available printing space only as needed. Do not guess machine specifications or claim print readiness. ${unsaved}`.trim()
}

const MAX_LENGTH = 6000

export function getConceptImagePrompt(
  { title, design_brief }: Prototype,
  direction: string,
): string {
  const { description, purpose } = design_brief
  return shortenText(
    `Create one clear full-object concept image on a plain white background, with a readable three-quarter view showing its shape and details. Show one object, not a contact sheet or collage. This is a visual concept, not a verified engineering drawing. Object: ${description || title}. Purpose: ${purpose || 'See the description'}. ${direction}`,
    MAX_LENGTH,
  )
}

/**
 * Returns a chat message that asks the assistant for a picture of the object. It is used if no
 * conversation is open yet.
 */
export function getConceptChatPrompt(prototype: Prototype, direction: string): string {
  const selected = getSourcePictureId(prototype)
  const source = selected
    ? ` Use owned image File #${selected} as the selected reference; inspect it first.`
    : ''
  return `Create a concept image for this Quorvin 3D design. ${getConceptImagePrompt(prototype, direction)}${source} Keep the result in Files so I can choose it in References & mockups. Do not create an STL yet.`
}

/** Instructions for the assistant, which it gets while the "3D Printing" tab is open. */
export const GUIDANCE = [
  // The steps in the panel
  'The workflow is Design, References & mockups, Create STL.',
  'Printer preferences are separate and optional; Versions loads a verified earlier save as a draft, which then becomes a new revision.',
  // The fields of a prototype
  'model_mode "concept" is only a brief until mesh_file_id exists.',
  'target_height_mm is the height of the whole object, not the printer’s build space.',
  'reference_file_id selects an attached image; reference_mode "match" asks for a faithful reproduction, so never claim an exact reconstruction.',
  'Inspect all views and ask about unseen geometry or critical fit.',
  'scale_height_mm scales an attached model’s preview and export uniformly.',
  // Reading, changing and exporting a prototype
  'The prototype is private and parametric: read its full data, purpose, printer, material, slicer and reference instructions with the service tool creative_inspect and workspace_id.',
  'Only shape parameters change geometry; don’t claim that changed notes model curved inventions or assemblies.',
  'Dimension edits from chat go through one creative_cad_save per revision, exact exports of the saved STL, OBJ or JSON through creative_cad_export.',
  'Preserve dirty manual drafts.',
  'Input is in mm or inches; mesh exports are always in millimetres.',
  // Creating a 3D model
  'Geometry is a simple shape or a verified custom STL through mesh_file_id.',
  'Request custom geometry by one creative_cad_save call with generate "stl", workspace_id and expected_revision and no data: it queues image-to-3D generation from the selected reference and verifies the file attachment.',
  'A queued receipt is not a completed model.',
  'Notes do not edit generated geometry: update the concept image first.',
  'The whole model is scaled to target_height_mm.',
  // Limits and other facts
  'Precision CAD and native STEP editing are not available.',
  'Generated code never runs on the web server.',
  'Task models use the existing configuration.',
  'A closed mesh guarantees neither printer settings, material nor fit.',
  'The panel’s Create STL button saves its draft and queues the generation itself.',
  'Links organise privately and do not share with a project.',
].join(' ')
