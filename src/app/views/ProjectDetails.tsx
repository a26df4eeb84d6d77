import type { ChatProject } from '../../chat/index.ts'
import { formatProjectDueDate, hasProjectLinks, ProjectLinks } from '../../panels/projects/index.ts'
import { titleCaseKey } from '../../lib/text.ts'

export function ProjectDetails({ project }: { project: ChatProject }) {
  const details = Object.entries({
    Type: project.type,
    'Tech Stack': project.tech_type,
    Status: project.status && titleCaseKey(project.status),
    'Due Date': formatProjectDueDate(project),
  }).filter(([, value]) => value)
  if (details.length === 0 && !project.description && !hasProjectLinks(project)) return null
  return (
    <section className="qv-project-details qv-shape-container" aria-label="Project details">
      {details.length > 0 && (
        <dl>
          {details.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {project.description && (
        <div>
          <h2>Description</h2>
          <p>{project.description}</p>
        </div>
      )}
      <ProjectLinks project={project} names={['Jira', 'Git', 'Docs']} />
    </section>
  )
}
