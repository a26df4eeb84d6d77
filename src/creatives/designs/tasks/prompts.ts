import type { PromptSuggestion } from '../../kit/CreativeAsk.tsx'
import type { OpenDesign } from '../session/designState.ts'
import { getLastSelectedObject } from '../session/objects.ts'

/**
 * Prompts for the assistant about the open design. The user can review them before they are sent.
 */

export const ANIMATE_PAGE =
  'Apply a subtle coordinated entrance animation to this page. Keep explicit item overrides and protected objects. Enable design animation if needed.'

/** Returns suggestions for what the assistant can do with the current page. */
export function getPromptSuggestions(
  revision: number,
  selectedObjectId: string | undefined,
): PromptSuggestion[] {
  const suggestions = [
    {
      label: 'Create a matching background',
      prompt: `Create matching background artwork for this page using its saved content, brand and audience. Use one creative_update with background.prompt and the selected page; identify the existing background object if replacing it. Keep editable copy and protected objects. Apply only against original revision ${revision}; if it changed, retain the generated image in Files and ask before applying it.`,
    },
    { label: 'Animate this page', prompt: ANIMATE_PAGE },
    selectedObjectId !== undefined && {
      label: 'Animate selected item',
      prompt: `Animate only selected object ${selectedObjectId} with a gentle entrance; preserve other items and page settings.`,
    },
    {
      label: 'Improve readability',
      prompt:
        'Improve contrast and text fit on this page without changing my copy or protected objects.',
    },
    {
      label: 'Change visual style',
      prompt:
        'Suggest a new visual style for this page; discuss the direction before applying changes.',
    },
  ]
  return suggestions.filter((suggestion) => suggestion !== false)
}

/**
 * Returns a prompt for the assistant: the request, with the design, page and object that it refers
 * to.
 */
export function createDesignPagePrompt(state: OpenDesign, request: string): string {
  const object = getLastSelectedObject(state)
  const selected = object ? `, with “${object.name}” selected` : ''
  return `In my open design “${state.document?.title}”, on page ${state.page + 1}${selected}: ${request} Use the current Creatives panel context to identify the saved design and revision; inspect before editing.`
}

export const createDesignBriefPrompt = (id: number, revision: number) =>
  `Read Creatives design #${id}, revision ${revision}, including its brief and questionnaire. Help me refine the goal, audience and message. Ask about missing business facts; discuss the direction before changing the design.`

export const createDesignNotesPrompt = (designId: number, revision: number) =>
  `Read the private notes for Creatives design #${designId}, revision ${revision}. Help me organize these ideas and identify the next useful step. Discuss only; do not edit, share or publish.`

export const createArtworkHelpPrompt = (idea: string) =>
  `Help me develop an artwork prompt for the current Creatives design and its brand direction. My starting idea: ${idea.trim() || 'suggest an appropriate visual'}. Discuss it before generating.`

export const createDraftInspectionPrompt = (id: number | undefined) =>
  `Visually inspect my current unsaved design draft${id === undefined ? '' : ` for design #${id}`}, including all pages. Review the draft captured with this message without saving or changing it. Tell me which pages you inspected and assess layout, typography, spacing, contrast and consistency.`

export const createDesignVersionInspectionPrompt = (id: number, revision: number) =>
  `Visually inspect Creatives design #${id}, revision ${revision}, including all pages. Tell me which pages you inspected and assess layout, typography, spacing, contrast and consistency. Review only; do not change or approve the design.`
