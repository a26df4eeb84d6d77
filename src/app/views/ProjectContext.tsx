import { ProjectNotes, WorkbenchAccordion } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { List, PanelFrame, Row } from '../../kit/ui/index.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { ProjectCalendarSection } from '../../panels/calendar/index.ts'
import {
  formatProjectDueDate,
  hasProjectLinks,
  ProjectLinks,
  ProjectResources,
} from '../../panels/projects/index.ts'
import { useApp } from '../state/useApp.ts'
import { formatThreadUpdateDate } from './ThreadList.tsx'
import './project-context.css'

interface ProjectContextProps {
  onClose: () => void
  /** Whether the workbench, the last section of this panel, is open. */
  isWorkbenchOpen: boolean
  onToggleWorkbench: () => void
}

/** Side panel of a project's conversation, with everything that the members share. */
export default function ProjectContext(props: ProjectContextProps) {
  const { onClose, isWorkbenchOpen, onToggleWorkbench } = props
  const { chat } = useApp()
  const currentProject = useStore(chat, (state) => state.project)
  if (!currentProject) return null
  const { project, members, threads } = currentProject
  const { type, description, status, company_name: company } = project
  const formattedDueDate = formatProjectDueDate(project)
  return (
    <PanelFrame
      isOpen
      label="Project Context"
      eyebrow="Project Context"
      title={project.project_name}
      note={[status && titleCaseKey(status), company].filter(Boolean).join(' · ')}
      noteLabel="Project details"
      onClose={onClose}
      closeLabel="Close project context"
    >
      {(type || description || formattedDueDate || hasProjectLinks(project)) && (
        <section>
          {type && <span className="qv-project-pill">{type}</span>}
          {description && <p className="qv-project-description">{description}</p>}
          {formattedDueDate && <p>Due {formattedDueDate}</p>}
          <ProjectLinks project={project} names={['Jira', 'Repository', 'Document']} />
        </section>
      )}
      <section>
        <h3>Project Members ({members.length})</h3>
        <p>Every project member can see and join this conversation.</p>
        <ul className="qv-place-members">
          {members.map(({ id, name, preferred_name, project_role: role }) => (
            <li key={id}>
              {name || preferred_name}
              {role === 'lead' && ' · Lead'}
            </li>
          ))}
        </ul>
      </section>
      <ProjectResources projectId={project.id} />
      <ProjectCalendarSection projectId={project.id} />
      <ProjectNotes projectId={project.id} />
      <section>
        <h3>Project Conversations ({threads.length})</h3>
        {threads.length === 0 && <p>This is the first conversation in the project.</p>}
        <List>
          {threads.map((thread) => {
            const date = formatThreadUpdateDate(thread)
            return (
              <Row
                key={thread.id}
                title={thread.title || 'Untitled conversation'}
                note={date && `Updated ${date}`}
                onOpen={() => void chat.open(thread.id)}
              />
            )
          })}
        </List>
      </section>
      <WorkbenchAccordion isWorkbenchOpen={isWorkbenchOpen} onToggleWorkbench={onToggleWorkbench} />
    </PanelFrame>
  )
}
