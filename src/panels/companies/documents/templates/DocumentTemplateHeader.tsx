import {
  Badge,
  Button,
  SelectMenu,
  confirmAction,
  Menu,
  Section,
} from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { SectionActions } from '../blocks/SectionActions.ts'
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
  sectionActions: SectionActions
  /** Whether another change is being saved. */
  disabled: boolean
  onBack: () => void
  onEditAppearance: () => void
  /** Called when the template list needs to be reloaded. */
  onChanged: () => void
  onSaved: () => void
  onDeleted: () => void
}

/** Name, type, and status of a template, and a menu with further actions. */
export function DocumentTemplateHeader(props: DocumentTemplateHeaderProps) {
  const { templateState, template, sectionActions, disabled, onChanged, onSaved, onDeleted } = props
  const { action, writes } = templateState
  const { doc_type, status } = template

  /**
   * Uses `runAlways`, because `run` would ignore a second change of the same field during a save.
   */
  const saveTemplateFields = (fields: Partial<OpenTemplate>) =>
    action.runAlways('update', () =>
      templateState.save(
        (requests) => requests.update(fields),
        (current) => ({ ...current, ...fields }),
      ),
    )
  const makeTemplateDefault = async () => {
    if (!(await saveTemplateFields({ is_default: true }))) return
    onChanged()
    onSaved()
  }
  const confirmAndDeleteTemplate = () => {
    const question = `Delete “${template.name}”? The template and its sections will be soft-deleted. Existing generated documents will remain available.`
    if (!confirmAction(question)) return
    void action.run('delete', template.name, async () => {
      await writes.remove()
      onDeleted()
      onSaved()
    })
  }

  return (
    <>
      <Button tone="quiet" size="small" data-qv-way-back="" onClick={props.onBack}>
        ‹ All templates
      </Button>
      <Section
        title={`${template.name} · name, type & status`}
        isSecondary
        isTitleForAssistant={false}
        className="qv-phone-disclosure"
      >
        <SaveOnBlurField
          sectionActions={sectionActions}
          name="template name"
          label="Template name"
          hideLabel
          neverEmpty
          value={template.name}
          onCommit={async (newName) => {
            const name = newName.trim()
            await templateState.save(
              (requests) => requests.update({ name }),
              (current) => ({ ...current, name }),
            )
            onChanged()
          }}
        />
        <SelectMenu
          label="Template document type"
          hideLabel
          field="doc_type"
          value={doc_type}
          options={DOCUMENT_TYPES}
          onChange={(next) => void saveTemplateFields({ doc_type: next }).then(onChanged)}
        />
        <SelectMenu
          label="Template status"
          hideLabel
          field="status"
          value={status}
          options={STATUSES}
          disabled={disabled}
          onChange={(next) => void saveTemplateFields({ status: next }).then(onChanged)}
        />
      </Section>
      {template.is_default && <Badge tone="accent">default</Badge>}
      <Menu
        label="Template actions"
        items={[
          {
            label: 'Branding & appearance',
            icon: 'edit',
            disabled,
            onSelect: props.onEditAppearance,
          },
          !template.is_default && {
            label: 'Make default',
            icon: 'star',
            disabled,
            onSelect: () => void makeTemplateDefault(),
          },
          'line',
          {
            label: 'Delete template',
            icon: 'delete',
            tone: 'danger',
            disabled,
            onSelect: confirmAndDeleteTemplate,
          },
        ]}
      />
    </>
  )
}
