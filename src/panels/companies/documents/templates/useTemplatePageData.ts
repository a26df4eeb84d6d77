import { useMemo } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import type { Appearance } from '../appearance/useTemplateAppearance.ts'
import { getRecipientFromBlocks } from '../blocks/blocks.ts'
import { readDocumentDesign } from '../page/design.ts'
import { useDocumentFontCss } from '../page/useDocumentFontCss.ts'
import type { OpenTemplate } from '../records.ts'
import { loadTemplatePreview } from './templates.ts'
import { STEP, type TemplateSteps } from './useTemplateSteps.ts'

/**
 * Loads what is needed to display the template as a page. The review step displays `savedLayout`,
 * which is the page as the service renders it.
 */
export function useTemplatePageData(
  companyId: number,
  template: OpenTemplate,
  appearance: Appearance,
  { step, reviewStepVisits }: Pick<TemplateSteps, 'step' | 'reviewStepVisits'>,
) {
  const { id, blocks } = template
  const savedDesign = useMemo(() => readDocumentDesign(blocks), [blocks])
  // While the user edits the appearance, the page shows their unsaved changes.
  const design = step === STEP.appearance ? appearance.design : savedDesign
  const fonts = useDocumentFontCss(companyId, design)
  const savedLayout = useLoad(
    // The visits are part of the key, so that each one loads the preview again.
    ['template layout', companyId, id, reviewStepVisits],
    (signal) => loadTemplatePreview(companyId, id, getRecipientFromBlocks(blocks), signal),
    { enabled: step === STEP.review },
  )
  return { design, fonts, savedLayout }
}
