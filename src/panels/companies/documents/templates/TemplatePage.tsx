import { useMemo } from 'react'
import { HintText } from '../../../../kit/ui/index.ts'
import type { Design } from '../page/readDesign.ts'
import { DocumentPage } from '../page/DocumentPage.tsx'
import type { OpenTemplate } from '../records.ts'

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
