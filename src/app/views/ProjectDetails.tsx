import { BookText, GitBranch, SquareKanban, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ChatProject } from '../../chat/index.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { isWebAddress } from '../../lib/urls.ts'

type Link = 'jira_link' | 'git_repo' | 'google_doc'

const LINKS: readonly [field: Link, Icon: LucideIcon][] = [
  ['jira_link', SquareKanban],
  ['git_repo', GitBranch],
  ['google_doc', BookText],
]

export const hasLinks = (project: ChatProject) => LINKS.some(([field]) => project[field])

export function ProjectDetails({ project }: { project: ChatProject }) {
  const facts = Object.entries({
    Type: project.type,
    'Tech Stack': project.tech_type,
    Status: project.status && titleCaseKey(project.status),
    'Due Date': dueDate(project),
  }).filter(([, value]) => value)
  if (facts.length === 0 && !project.description && !hasLinks(project)) return null
  return (
    <section className="qv-project-details qv-shape-container" aria-label="Project details">
      {facts.length > 0 && (
        <dl>
          {facts.map(([label, value]) => (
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

interface ProjectLinksProps {
  project: ChatProject
  /** What the places are called where tasks, code and documents lie. */
  names: readonly [string, string, string]
}

export function ProjectLinks({ project, names }: ProjectLinksProps) {
  if (!hasLinks(project)) return null
  return (
    <nav className="qv-project-links" aria-label="Project links">
      {LINKS.map(([field, Icon], position) => {
        const address = project[field]
        if (!address) return null
        return (
          <ProjectLink key={field} address={address}>
            <Icon aria-hidden /> {names[position]}
          </ProjectLink>
        )
      })}
    </nav>
  )
}

/** What people typed may be anything; only a web address is followed. */
function ProjectLink({ address, children }: { address: string; children: ReactNode }) {
  if (!isWebAddress(address))
    return (
      <span>
        {children}: {address}
      </span>
    )
  return (
    <a href={address} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  )
}

export function dueDate({ due_date }: ChatProject): string | null {
  const date = parseServiceTime(due_date, { bare: 'local' })
  return date && formatDate(date, { dateStyle: 'medium' })
}
