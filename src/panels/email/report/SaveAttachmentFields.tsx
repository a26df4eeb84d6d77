import { useProjectLabelFormatter } from '../../../kit/data/index.ts'
import { HintText, SelectField } from '../../../kit/ui/index.ts'
import type { ActionOptions, MessageDetails } from './messageActions.ts'

interface SaveAttachmentProps {
  details: MessageDetails
  options: ActionOptions
  readOnly: boolean
  onChange: (changes: ActionOptions) => void
}

/** Lets the user choose an attachment of an email, and where it is saved. */
export function SaveAttachmentFields({
  details,
  options,
  readOnly,
  onChange,
}: SaveAttachmentProps) {
  const getLabel = useProjectLabelFormatter(details.projects)
  return (
    <>
      {details.attachments.length > 0 ? (
        <SelectField
          label="Attachment"
          assistantFieldName="attachment"
          readOnly={readOnly}
          value={options.part ?? ''}
          onChange={(part) => onChange({ part })}
          options={[
            { value: '', label: 'Choose attachment' },
            ...details.attachments.map(({ part, name, supported }) => ({
              value: part,
              label: supported ? name : `${name} — format or size not supported`,
              disabled: !supported,
            })),
          ]}
        />
      ) : (
        <p>No attachments found.</p>
      )}
      <HintText>
        Saved to My Files, then checked and processed by QV’s document reader. You can ask Quorvin
        about it when processing completes.
      </HintText>
      {details.projects.length > 0 && (
        <SelectField
          label="Also attach to a project (optional)"
          assistantFieldName="project"
          readOnly={readOnly}
          value={options.project_id ?? 0}
          onChange={(project_id) => onChange({ project_id })}
          options={[
            { value: 0, label: 'No project' },
            ...details.projects.map((project) => ({ value: project.id, label: getLabel(project) })),
          ]}
        />
      )}
      {details.companies.length > 0 && (
        <SelectField
          label="Also file under a company (optional)"
          help="Company filing stays private to you. A project attachment is shared with project members."
          assistantFieldName="company"
          readOnly={readOnly}
          value={options.company_id ?? 0}
          onChange={(company_id) => onChange({ company_id })}
          options={[
            { value: 0, label: 'No company' },
            ...details.companies.map(({ id, name }) => ({ value: id, label: name })),
          ]}
        />
      )}
    </>
  )
}
