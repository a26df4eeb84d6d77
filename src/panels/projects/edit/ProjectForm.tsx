import { useMemo, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useStableCallback } from '../../../kit/data/index.ts'
import {
  Button,
  InlineConfirmation,
  FieldGrid,
  FormFooter,
  HintText,
  NumberField,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { archiveProject, PROJECT_STATUSES } from '../projects.ts'
import ProjectResources from '../resources/ProjectResources.tsx'
import { ProjectSection } from '../view/ProjectSection.tsx'
import {
  sortNumbersAscending,
  getMembersAfterCompanyChange,
  type ProjectDraft,
  type ProjectEditData,
} from './draft.ts'
import { TeamMembers } from './TeamMembers.tsx'
import { useProjectForm } from './useProjectForm.ts'

interface ProjectFormProps {
  data: ProjectEditData
  /** Called when all input is saved. Not called if the user has typed more during the save. */
  onSaved: () => void
  /** Called with the project's current values after it was created, saved or archived. */
  onChanged: (draft: ProjectDraft) => void
  onClose: () => void
}

const STATUSES: readonly { value: string; label: string }[] = PROJECT_STATUSES

export function ProjectForm({ data, onSaved, onChanged, onClose }: ProjectFormProps) {
  // `project` is null in a form for a new project, even after the project was created.
  const { project, users, companies, project_lead_id: leadId } = data
  const { form, isCreated, wasSaved } = useProjectForm(data, { onSaved, onChanged })
  const [isArchiving, setArchiving] = useState(false)
  usePanelAdapter({
    view: isArchiving ? 'edit:archive_confirmation' : 'edit',
    dirty: !project || form.saving || isArchiving,
  })
  const companyOptions = useMemo(
    () => [
      { value: null, label: 'No company assigned' },
      ...companies.map(({ id, company_name }) => ({ value: id, label: company_name })),
    ],
    [companies],
  )
  const chooseCompany = useStableCallback((company_id: number | null) =>
    form.change({
      company_id,
      members: getMembersAfterCompanyChange(company_id, form.values.members, users),
    }),
  )
  const changeMembers = useStableCallback((members: number[]) =>
    form.change({ members: sortNumbersAscending(members) }),
  )

  const { field, values } = form
  return (
    <form noValidate onSubmit={form.submit}>
      <ProjectSection title="Project Information" initiallyOpen>
        <FieldGrid columns={2}>
          <TextField
            label="Project Name"
            required
            autoFocus={!project}
            className="qv-field-wide"
            placeholder="e.g., Website Redesign"
            {...field('project_name')}
          />
          <SelectField<number | null>
            label="Company"
            className="qv-field-wide"
            help="Choose your own company for internal work, or a client company. This filters client members."
            options={companyOptions}
            {...field('company_id')}
            onChange={chooseCompany}
          />
          <TextField
            label="Project Type"
            placeholder="Web Dev, Litigation, Remodel…"
            {...field('type')}
          />
          <TextField
            label="Tools & Platform"
            placeholder="Laravel, Procore, Salesforce…"
            {...field('tech_type')}
          />
          <TextAreaField
            label="Project Description"
            rows={4}
            className="qv-field-wide"
            placeholder="Brief description of the project scope and goals…"
            {...field('description')}
          />
        </FieldGrid>
      </ProjectSection>
      <ProjectSection title="Project Links">
        <TextField
          label="Task Board URL"
          type="url"
          placeholder="Jira, Asana, Trello, Monday…"
          {...field('jira_link')}
        />
        <TextField
          label="Document Repository URL"
          type="url"
          placeholder="Google Drive, GitHub, SharePoint, Dropbox…"
          {...field('git_repo')}
        />
        <TextField
          label="Shared Docs URL"
          type="url"
          placeholder="Google Docs, Notion, Confluence…"
          {...field('google_doc')}
        />
      </ProjectSection>
      <ProjectSection title="Status & Timeline">
        <FieldGrid columns={2}>
          <SelectField label="Status" required options={STATUSES} {...field('status')} />
          <NumberField
            isTextValue
            label="Budget"
            min={0}
            step={0.01}
            placeholder="0.00"
            {...field('budget')}
          />
          <TextField label="Start Date" type="date" {...field('start_date')} />
          <TextField label="Due Date" type="date" {...field('due_date')} />
        </FieldGrid>
      </ProjectSection>
      <ProjectSection title="Team Members">
        <TeamMembers
          users={users}
          companyId={values.company_id}
          leadId={leadId}
          isNew={!project}
          members={values.members}
          onChange={changeMembers}
        />
      </ProjectSection>
      <ProjectSection title="Internal Notes">
        <TextAreaField
          label="Project Notes (Staff/Admin only)"
          rows={4}
          placeholder="Internal notes about this project…"
          {...field('notes')}
        />
      </ProjectSection>
      {data.can_edit &&
        (project ? (
          <ProjectResources projectId={project.id} canManage />
        ) : (
          <HintText>
            Save the project first, then add files, Brand kits and Designs in Edit Project.
          </HintText>
        ))}
      <FormFooter
        form={form}
        saveLabel={isCreated ? 'Save Changes' : 'Create Project'}
        canSave={!isArchiving}
        // Hide the form's "Cancel" button while the user is asked whether to archive the project,
        // because that question has its own "Cancel" button.
        onCancel={isArchiving ? undefined : onClose}
      >
        <span role="status">{wasSaved && !form.dirty && '✓ Saved'}</span>
        {project && (
          <InlineConfirmation
            question="Archive this project?"
            confirmLabel="Yes, Archive"
            recordName={project.project_name}
            // Prevent archiving while there are unsaved changes, because it would discard them.
            disabled={form.saving || form.dirty}
            onOpenChange={setArchiving}
            onConfirm={async () => {
              await archiveProject(project.id)
              form.discard()
              onChanged(form.values)
              onClose()
            }}
            trigger={(button) => (
              <Button tone="quiet" disabled={form.saving || form.dirty} {...button}>
                Archive
              </Button>
            )}
          />
        )}
      </FormFooter>
    </form>
  )
}
