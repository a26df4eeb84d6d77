import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  runAndTrackWork,
  useActionRunner,
  useRunningWorkNames,
  type Loaded,
} from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  SelectFilesButton,
  HelpTrigger,
  HintText,
  List,
  ListOrStatus,
  Row,
  Section,
  ToolWelcome,
} from '../../../../kit/ui/index.ts'
import {
  fileDisplayTitle,
  FileLibraryPicker,
  uploadAcceptAttribute,
  uploadPolicySummary,
  useUploadPolicy,
} from '../../../../files/index.ts'
import { formatCount, formatCountWithNoun, titleCaseKey } from '../../../../lib/text.ts'
import { TEMPLATES_WELCOME } from '../intro.ts'
import { IMPORT_KINDS, getDocumentTypeLabel } from '../vocabulary.ts'
import { createTemplateFromDocument } from './createTemplateFromDocument.ts'
import type { TemplateLibrary } from './templates.ts'

interface TemplateListProps {
  companyId: number
  list: Loaded<TemplateLibrary>
  onOpen: (id: number) => void
  onImported: (id: number) => void
  onCreate: () => void
  onOpenClauses: () => void
}

/** Lists the document templates of a company, with buttons to create and import them. */
export function TemplateList(props: TemplateListProps) {
  const { companyId, list, onOpen, onImported, onCreate, onOpenClauses } = props
  const action = useActionRunner()
  const { policy } = useUploadPolicy('company_documents')
  const [isPicking, setPicking] = useState(false)
  const workName = `template of company ${companyId}`
  // The import of a document may still be running when the user returns to this tab.
  const importing = useRunningWorkNames().includes(workName)
  usePanelAdapter({ dirty: importing || isPicking })
  const importDocumentAsTemplate = (source: File | number, name: string) =>
    void action.run('import', name, async () => {
      const template = await runAndTrackWork(workName, () =>
        createTemplateFromDocument(companyId, source),
      )
      onImported(template.id)
    })
  const fileProps = {
    accept: uploadAcceptAttribute(policy, IMPORT_KINDS),
    busy: importing,
    onFiles: ([file]: File[]) => file && importDocumentAsTemplate(file, file.name),
  }
  const { templates, stats } = list.data ?? {}
  return (
    <div className="qv-company-documents">
      {stats && (
        <HintText>
          {formatCountWithNoun(stats.total, 'template')} · {formatCount(stats.active)} active ·{' '}
          {formatCount(stats.draft)} draft
        </HintText>
      )}
      <Section
        title="Create, import & clauses"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        className="qv-phone-disclosure"
      >
        <div className="qv-doc-buttons">
          {templates?.length !== 0 && (
            <>
              <SelectFilesButton
                {...fileProps}
                tone="primary"
                size="small"
                title={uploadPolicySummary(policy)}
              >
                {importing ? 'Building template…' : 'Build from a document'}
              </SelectFilesButton>
              <Button size="small" icon="add" onClick={onCreate}>
                Create template
              </Button>
            </>
          )}
          <Button size="small" disabled={importing} onClick={() => setPicking(true)}>
            Build from Files
          </Button>
          <Button size="small" onClick={onOpenClauses}>
            Clause Library
          </Button>
          <TemplateImportHelp />
        </div>
      </Section>
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={templates?.length}
        empty={
          <ToolWelcome
            content={TEMPLATES_WELCOME}
            actions={[{ label: 'Choose a template', onClick: onCreate, disabled: importing }]}
            otherAction={<SelectFilesButton {...fileProps}>Use my document</SelectFilesButton>}
          />
        }
      >
        <List>
          {templates?.map((template) => (
            <Row
              key={template.id}
              data-qv-record={`document template ${template.id}`}
              startContent="file"
              title={
                <>
                  {template.name} {template.is_default && <Badge tone="accent">default</Badge>}
                </>
              }
              note={[
                getDocumentTypeLabel(template.doc_type),
                template.brand_name,
                template.block_count !== null &&
                  formatCountWithNoun(template.block_count, 'section'),
              ]
                .filter(Boolean)
                .join(' · ')}
              endContent={
                <Badge tone={template.status === 'active' ? 'success' : 'neutral'}>
                  {titleCaseKey(template.status)}
                </Badge>
              }
              onOpen={() => onOpen(template.id)}
            />
          ))}
        </List>
      </ListOrStatus>
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose a PDF or Word template source"
        documentsOnly
        onClose={() => setPicking(false)}
        onSelect={(file) => {
          setPicking(false)
          importDocumentAsTemplate(file.id, fileDisplayTitle(file))
        }}
      />
    </div>
  )
}

const TemplateImportHelp = () => (
  <HelpTrigger title="Building a template from a document">
    <p>
      Templates work for all your customers. To create a document for one customer, type “make an
      estimate for …” in chat.
    </p>
    <p>
      Upload an existing estimate or document to rebuild its reusable sections and approximate
      appearance. PDF imports inspect available pages within the document model’s capacity; Word
      imports use available formatting. Review the draft, logo and pricebook mappings before
      activating it.
    </p>
    <p>
      Have a document already? Upload a PDF or Word file and Quorvin will build an editable
      template, matching its wording, structure and supported styling as closely as possible. No
      Creatives access needed. Review every page and price before use.
    </p>
  </HelpTrigger>
)
