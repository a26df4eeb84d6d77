import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoadRecord } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  DetailList,
  IconButton,
  PanelFrame,
  RecordOrStatus,
} from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import { ProjectCalendarSection } from '../../calendar/index.ts'
import { ProjectDueDate } from '../ProjectDueDate.tsx'
import { formatDate } from '../../../lib/time.ts'
import {
  hasProjectLinks,
  loadProject,
  getProjectStatusBadge,
  type ProjectDetail,
} from '../projects.ts'
import ProjectLinks from '../ProjectLinks.tsx'
import ProjectResources from '../resources/ProjectResources.tsx'
import { Conversations, Members } from './people.tsx'
import { ProjectSection } from './ProjectSection.tsx'
import './project-view.css'

interface ProjectViewPanelProps extends PanelProps {
  projectId: number | null
  onConversation: (threadId: number) => void
  onEdit: (projectId: number) => void
  onOpenCompany: (companyId: number) => void
}

/** Read-only view of a project. */
export default function ProjectViewPanel(props: ProjectViewPanelProps) {
  const { projectId, onConversation, onEdit, onOpenCompany, ...frame } = props
  const load = useLoadRecord(
    ['project', projectId],
    (signal) => loadProject(projectId ?? 0, signal),
    {
      enabled: projectId !== null,
      keepPreviousData: true,
      reloadOn: ['projects'],
    },
  )
  usePanelAdapter({ view: 'detail', selected: { project_id: projectId }, loading: load.loading })
  const project = load.data?.project
  return (
    <PanelFrame
      {...frame}
      className="qv-project-view"
      toolGroup="planning"
      label="Project"
      icon="clipboard"
      title={project?.project_name ?? 'Project'}
      note={project && [project.type, project.tech_type].filter(Boolean).join(' • ')}
      noteLabel="Panel details"
      closeLabel="Close"
      actions={
        project &&
        load.data?.can_edit && (
          <IconButton icon="edit" label="Edit" onClick={() => onEdit(project.id)} />
        )
      }
    >
      {projectId !== null && (
        <RecordOrStatus loadState={load}>
          {(detail) => (
            <>
              <ProjectAtAGlance {...detail} onOpenCompany={onOpenCompany} />
              <ProjectDetailSections {...detail} />
              <Members members={detail.members} />
              <Conversations threads={detail.threads} onOpen={onConversation} />
              <ProjectResources projectId={projectId} />
              <ProjectCalendarSection projectId={projectId} />
            </>
          )}
        </RecordOrStatus>
      )}
    </PanelFrame>
  )
}

interface AtAGlanceProps extends ProjectDetail {
  onOpenCompany: (companyId: number) => void
}

function ProjectAtAGlance({ project, onOpenCompany }: AtAGlanceProps) {
  const { company_id: companyId, company_name: company } = project
  const { label, tone } = getProjectStatusBadge(project.status)
  return (
    <div className="qv-project-glance">
      <Badge tone={tone}>{label}</Badge>
      {companyId && company && (
        <Button size="small" icon="building" onClick={() => onOpenCompany(companyId)}>
          {company}
        </Button>
      )}
      {project.due_date && (
        <span>
          <UiIcon name="calendar" />
          <ProjectDueDate project={project} prefix="Due " />
        </span>
      )}
    </div>
  )
}

/** Roles that can read the internal notes of a project. */
const TEAM_ROLES = ['admin', 'super_admin', 'staff', 'individual_pro']

function ProjectDetailSections({ project, role }: ProjectDetail) {
  const { description, budget, notes } = project
  return (
    <>
      <ProjectSection title="Project Details" initiallyOpen>
        <DetailList
          empty="No details yet."
          details={[
            [
              'Description',
              description && <span className="qv-project-profile-copy">{description}</span>,
            ],
            ['Start Date', formatDate(project.start_date)],
            [
              'Due Date',
              project.due_date && <ProjectDueDate project={project} overdueText="Overdue" />,
            ],
            ['Budget', Number(budget) > 0 ? formatMoney(budget) : null],
          ]}
        />
      </ProjectSection>
      {hasProjectLinks(project) && (
        <ProjectSection title="Project Links">
          <ProjectLinks
            project={project}
            names={['Task Board', 'Document Repository', 'Shared Docs']}
          />
        </ProjectSection>
      )}
      {notes && TEAM_ROLES.includes(role) && (
        <ProjectSection title="Internal Notes">
          <p className="qv-project-profile-copy">{notes}</p>
        </ProjectSection>
      )}
    </>
  )
}
