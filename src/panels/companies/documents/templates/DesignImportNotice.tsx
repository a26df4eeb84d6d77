import { Notice, Section, ServiceDownload, useIsPhone } from '../../../../kit/ui/index.ts'
import { path } from '../../../../lib/urls.ts'
import { readDocumentDesign } from '../page/design.ts'
import type { DocumentBlock } from '../records.ts'

/**
 * Shows which parts of an uploaded document could be imported into the template, and what the user
 * should check.
 */
export function DesignImportNotice({ blocks }: { blocks: readonly DocumentBlock[] }) {
  const isPhone = useIsPhone()
  const designImport = blocks.find(({ block_type }) => block_type === 'brand_header')?.config
    ?.design_import
  if (!designImport) return null
  const { source_file_id, mode, pages, limitations } = designImport
  const summary = getImportSummary(mode, pages)
  // The service names a logo like this if it has cut it out of the uploaded document.
  const isLogoSuggested = readDocumentDesign(blocks).logo?.name.startsWith('Suggested logo')
  const importDetailsContent = (
    <>
      {source_file_id && (
        <ServiceDownload
          tone="quiet"
          size="small"
          icon="external"
          href={path`/api/files/${source_file_id}/download`}
        >
          Open original for comparison
        </ServiceDownload>
      )}
      {limitations.map((text) => (
        <div key={text}>{text}</div>
      ))}
      {isLogoSuggested && (
        <div>
          Check the suggested logo crop against your original; replace it with uploaded artwork if
          needed.
        </div>
      )}
    </>
  )
  // Phones have no space for the whole notice, so its details are in a collapsible section.
  if (isPhone)
    return (
      <Section title="Imported template" hint={summary} hidesTitleFromAssistant>
        {importDetailsContent}
      </Section>
    )
  return (
    <Notice>
      Imported template · {summary}. {importDetailsContent}
    </Notice>
  )
}

function getImportSummary(mode: string, pages: readonly number[]): string {
  if (mode === 'pdf_visual') return `Visually inspected pages ${pages.join(', ')}`
  return mode === 'word_formatting' ? 'Word formatting inspected' : 'Text structure only'
}
