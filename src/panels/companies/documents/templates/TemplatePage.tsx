import { useMemo } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import { HintText } from '../../../../kit/ui/index.ts'
import type { Appearance } from '../appearance/useTemplateAppearance.ts'
import { getRecipientFromBlocks } from '../blocks/blocks.ts'
import { readDocumentDesign, type Design } from '../page/design.ts'
import { DocumentPage } from '../page/DocumentPage.tsx'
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

interface TemplatePageProps {
  template: OpenTemplate
  design: Design
  fontCss: string
  activeBlockId: number | null
}

/** The template as a page, rendered by the editor itself. */
export function TemplatePage({ template, design, fontCss, activeBlockId }: TemplatePageProps) {
  const { blocks, doc_type, brand_name, preview, document_meta } = template
  // The memoized blocks of the page re-render if this object changes.
  const page = useMemo(
    () => ({ doc_type, brand_name, preview, document_meta }),
    [doc_type, brand_name, preview, document_meta],
  )
  return (
    <DocumentPage
      blocks={blocks}
      design={design}
      page={page}
      fontCss={fontCss}
      activeBlockId={activeBlockId}
    >
      <HintText>
        This is the template for all customers; “Create document” makes a copy for one customer.
        Click a section to jump to it on the page. Text sections edit in place; pricing and clause
        sections link out to where that data lives.
      </HintText>
    </DocumentPage>
  )
}
