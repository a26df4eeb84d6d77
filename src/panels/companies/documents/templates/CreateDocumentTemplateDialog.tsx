/*
 * Asks for a document type, a starting point and an optional name, and creates a template from
 * them. The form's values are the input of `createDocumentTemplate`, and its result goes through a
 * ref to `onCreated`. Phones show the types in a select menu and larger screens as radio buttons,
 * but both edit the field `doc_type`, so the choice survives a change of layout.
 */
import { useRef } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import {
  EditFormDialog,
  HintText,
  RadioField,
  SelectField,
  TextField,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import type { OpenTemplate } from '../records.ts'
import { DOCUMENT_TYPES } from '../vocabulary.ts'
import { createDocumentTemplate, type NewTemplate } from './templates.ts'

interface CreateTemplateDialogProps {
  companyId: number
  initialType: string
  onCreated: (template: OpenTemplate) => void
  /**
   * Receives the type that is selected at that moment, which can differ from `initialType`, even
   * though no template was created.
   */
  onClose: (chosenType: string) => void
}

const STARTS = [
  {
    value: 'starter',
    label: 'Starter example',
    help: 'Creates useful sample sections for this document type. Every section remains editable.',
  },
  {
    value: 'blank',
    label: 'Blank structure',
    help: 'Creates letterhead, title, prepared-for, body, and signature sections only.',
  },
] as const

export function CreateDocumentTemplateDialog(props: CreateTemplateDialogProps) {
  const { companyId, initialType, onCreated, onClose } = props
  const isPhone = useIsPhone()
  // Reported for as long as the dialog is displayed, even before the first input, because the
  // panel doesn't reload while a component reports `dirty: true`.
  usePanelAdapter({ dirty: true })
  // The name may stay empty, since this form has no `checks` entry for it.
  const initialValues: NewTemplate = { doc_type: initialType, mode: 'starter', name: '' }
  /** Kept here for `onSaved`, because `useForm` only passes the values of the form to it. */
  const createdTemplate = useRef<OpenTemplate | null>(null)
  const form = useForm(
    initialValues,
    async (input) => {
      createdTemplate.current = await createDocumentTemplate(companyId, input)
      // Returns the starting values instead of the input. The new template itself takes the way
      // through the ref.
      return initialValues
    },
    {
      createsRecord: true,
      onSaved: () => createdTemplate.current && onCreated(createdTemplate.current),
    },
  )
  const { doc_type } = form.values
  // Undefined if the type isn't in `DOCUMENT_TYPES`. The select menu then has no help text, and
  // the placeholder of the name becomes "Document Starter".
  const selectedType = DOCUMENT_TYPES.find(({ value }) => value === doc_type)
  return (
    <EditFormDialog
      form={form}
      title="Create a document template"
      saveLabel={form.saving ? 'Creating…' : 'Create template'}
      size="large"
      onClose={() => onClose(doc_type)}
    >
      <HintText>
        Start with an editable Quorvin example or a minimal blank structure. No upload is required.
      </HintText>
      {isPhone ? (
        <SelectField
          label="Document type"
          help={selectedType?.description}
          options={DOCUMENT_TYPES}
          {...form.field('doc_type')}
        />
      ) : (
        <RadioField
          label="Document type"
          className="qv-doc-choices"
          options={DOCUMENT_TYPES.map(({ value, label, description }) => ({
            value: value as string,
            label,
            help: description,
          }))}
          {...form.field('doc_type')}
        />
      )}
      <TextField
        label="Template name (optional)"
        placeholder={`${selectedType?.label ?? 'Document'} Starter`}
        {...form.field('name')}
        assistantFieldName="createName"
      />
      <RadioField
        label="Starting point"
        className="qv-doc-choices"
        options={STARTS}
        {...form.field('mode')}
      />
      <HintText>
        Starter examples are editable drafting aids. Review contracts, policies, and other legal
        documents before use.
      </HintText>
    </EditFormDialog>
  )
}
