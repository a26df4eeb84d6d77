import { useVersionedForm } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  EditFormDialog,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  saveWebsiteForm,
  type FormDraft,
  type WebsiteForm,
  type WebsiteFormSettings,
} from './websiteForms.ts'

interface FormDialogProps {
  /** Null for a new form. */
  form: WebsiteForm | null
  settings: WebsiteFormSettings
  onClose: () => void
  onSaved: (secret: string) => Promise<unknown>
}

const getWebsiteFormDraft = (
  form: WebsiteForm | null,
  { categories, members }: WebsiteFormSettings,
): FormDraft =>
  form
    ? {
        name: form.name,
        category: form.category,
        // Clear the assignee if they have left the team, because they can no longer be assigned.
        assignee: members.some(({ id }) => String(id) === form.assignee) ? form.assignee : '',
        create_lead: form.create_lead,
        acknowledge: form.acknowledge,
        acknowledgment: form.acknowledgment,
      }
    : {
        name: '',
        category: categories[0] ?? 'Sales inquiry',
        assignee: '',
        create_lead: true,
        acknowledge: false,
        acknowledgment: '',
      }

export function WebsiteFormDialog({ form: latest, settings, onClose, onSaved }: FormDialogProps) {
  const { form, base: savedForm } = useVersionedForm(
    latest,
    (record) => getWebsiteFormDraft(record, settings),
    async (draft, record) => {
      await onSaved(await saveWebsiteForm(draft, record))
    },
    {
      createsRecord: !latest,
      onSaved: onClose,
      checks: { name: 'Name is required.', assignee: 'Choose a team member.' },
    },
  )
  return (
    <EditFormDialog
      title={savedForm ? `Edit ${savedForm.name}` : 'Connect a form'}
      form={form}
      saveLabel="Save connection"
      noValidate
      onClose={onClose}
    >
      <TextField
        label="Form name"
        required
        maxLength={120}
        placeholder="Provider applications"
        {...form.field('name')}
      />
      <SelectField label="Category" options={settings.categories} {...form.field('category')} />
      <SelectField
        label="Assigned team member"
        required
        options={[
          { value: '', label: 'Choose a team member' },
          ...settings.members.map(({ id, name }) => ({ value: String(id), label: name })),
        ]}
        {...form.field('assignee')}
      />
      <CheckboxField label="Create tracked leads" {...form.field('create_lead')} />
      <CheckboxField label="Send acknowledgment by email" {...form.field('acknowledge')} />
      {form.values.acknowledge && (
        <TextAreaField
          label="Acknowledgment message"
          maxLength={2000}
          placeholder="Thank you for contacting us. Our team has received your submission."
          {...form.field('acknowledgment')}
        />
      )}
    </EditFormDialog>
  )
}
