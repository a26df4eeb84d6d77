import { useMemo, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  createNotesConflictCheck,
  useVersionedForm,
  useStableCallback,
} from '../../../kit/data/index.ts'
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
import { emitAppEvent } from '../../../lib/events.ts'
import { archiveProject, PROJECT_STATUSES } from '../projects.ts'
import ProjectResources from '../resources/ProjectResources.tsx'
import { ProjectSection } from '../view/ProjectSection.tsx'
import {
  sortNumbersAscending,
  createProject,
  getProjectDraft,
  getMembersAfterCompanyChange,
  saveProject,
  type ProjectDraft,
  type ProjectEditData,
} from './draft.ts'
import { TeamMembers } from './TeamMembers.tsx'

interface ProjectFormProps {
  data: ProjectEditData
  onSaved: () => void
  /** Called with the project's current values after it was created, saved or archived. */
  onChanged: (draft: ProjectDraft) => void
  onClose: () => void
}

const STATUSES: readonly { value: string; label: string }[] = PROJECT_STATUSES

export function ProjectForm({ data, onSaved, onChanged, onClose }: ProjectFormProps) {
  const { project, users, companies, project_lead_id: leadId } = data
  const [id, setId] = useState(project?.id ?? null)
  const [wasSaved, setWasSaved] = useState(false)
  const [isArchiving, setArchiving] = useState(false)
  const saved = useMemo(() => getProjectDraft(data), [data])
  const [checkNotesConflict] = useState(createNotesConflictCheck)
  const { form } = useVersionedForm(
    saved,
    (project) => project,
    async (draft, initialDraft, changed) => {
      setWasSaved(false)
      let savedDraft = draft
      if (id === null) {
        const createdId = await createProject(draft)
        setId(createdId)
        const name = draft.project_name.trim()
        emitAppEvent('quorvin:record-made', { resource: 'projects', id: createdId, name })
      } else {
        savedDraft = await saveProject(id, initialDraft, changed, (latestNotes) =>
          checkNotesConflict(latestNotes, draft.notes, initialDraft.notes),
        )
      }
      setWasSaved(true)
      onChanged(savedDraft)
      return savedDraft
    },
    {
      // This stays false even for a new project. If the user keeps typing while it is created, the
      // new text becomes an unsaved change to this project.
      createsRecord: false,
      onSaved,
      checks: {
        project_name: 'Project name is required.',
        budget: (budget) => Number(budget) < 0 && 'Budget can’t be less than 0.',
        due_date: (due, { start_date: start }) =>
          Boolean(due && start) &&
          String(due) < String(start) &&
          'Must be on or after the start date.',
      },
    },
  )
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
        saveLabel={id === null ? 'Create Project' : 'Save Changes'}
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
