import {
  Badge,
  Button,
  SelectMenu,
  confirmAction,
  Menu,
  Section,
} from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { OpenTemplate } from '../records.ts'
import { DOCUMENT_TYPES } from '../vocabulary.ts'
import type { TemplateState } from './useDocumentTemplate.ts'

const STATUSES = [
  { value: 'draft', label: 'Draft' },
  { value: 'active', label: 'Active' },
  { value: 'archived', label: 'Archived' },
]

interface DocumentTemplateHeaderProps {
  templateState: TemplateState
  template: OpenTemplate
  /**
   * Whether a change to the template is being saved. This disables everything except for the name
   * and the type, which can be changed again during a save.
   */
  isSaving: boolean
  onBack: () => void
  onEditAppearance: () => void
  /** Called when the template list needs to be reloaded. */
  onListOutdated: () => void
  /** Called when the company needs to be reloaded. */
  onCompanyOutdated: () => void
  onDeleted: () => void
}

/** Name, type, and status of a template, and a menu with further actions. */
export function DocumentTemplateHeader(props: DocumentTemplateHeaderProps) {
  const { templateState, template, isSaving } = props
  const { onListOutdated, onCompanyOutdated, onDeleted } = props
  const { action, requests } = templateState
  const { doc_type, status } = template

  const save = (fields: Partial<OpenTemplate>) =>
    templateState.save(
      () => requests.update(fields),
      // Until the response arrives, display the template like this.
      (current) => ({ ...current, ...fields }),
    )
  /** If this rejects, the field displays the error. */
  const saveName = async (name: string) => {
    await save({ name: name.trim() })
    onListOutdated()
  }
  const saveTypeOrStatus = async (fields: Partial<OpenTemplate>) => {
    // `run` would ignore a choice if the previous one is still being saved.
    await action.runAlways('update', () => save(fields))
    // Reload the list even after an error. If only the response was lost, the change was saved.
    onListOutdated()
  }
  const makeTemplateDefault = async () => {
    const isSaved = await action.runAlways('update', () => save({ is_default: true }))
    if (!isSaved) return
    onListOutdated()
    onCompanyOutdated()
  }
  const confirmAndDeleteTemplate = () => {
    const question = `Delete “${template.name}”? The template and its sections will be soft-deleted. Existing generated documents will remain available.`
    if (!confirmAction(question)) return
    void action.run('delete', template.name, async () => {
      await requests.remove()
      onDeleted()
      onCompanyOutdated()
    })
  }

  return (
    <>
      <Button tone="quiet" size="small" data-qv-way-back="" onClick={props.onBack}>
        ‹ All templates
      </Button>
      <Section
        title={`${template.name} · name, type & status`}
        isCollapsedOnPhone
        hidesTitleFromAssistant
        className="qv-phone-disclosure"
      >
        <SaveOnBlurField
          name="template name"
          label="Template name"
          hideLabel
          neverEmpty
          value={template.name}
          onSave={saveName}
        />
        <SelectMenu
          label="Template document type"
          hideLabel
          assistantFieldName="doc_type"
          value={doc_type}
          options={DOCUMENT_TYPES}
          onChange={(next) => void saveTypeOrStatus({ doc_type: next })}
        />
        <SelectMenu
          label="Template status"
          hideLabel
          assistantFieldName="status"
          value={status}
          options={STATUSES}
          disabled={isSaving}
          onChange={(next) => void saveTypeOrStatus({ status: next })}
        />
      </Section>
      {template.is_default && <Badge tone="accent">default</Badge>}
      <Menu
        label="Template actions"
        items={[
          {
            label: 'Branding & appearance',
            icon: 'edit',
            disabled: isSaving,
            onSelect: props.onEditAppearance,
          },
          !template.is_default && {
            label: 'Make default',
            icon: 'star',
            disabled: isSaving,
            onSelect: () => void makeTemplateDefault(),
          },
          'line',
          {
            label: 'Delete template',
            icon: 'delete',
            tone: 'danger',
            disabled: isSaving,
            onSelect: confirmAndDeleteTemplate,
          },
        ]}
      />
    </>
  )
}
