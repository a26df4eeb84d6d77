import { BookText, GitBranch, SquareKanban, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ChatProject } from '../../chat/index.ts'
import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { isWebAddress } from '../../lib/urls.ts'

type Link = 'jira_link' | 'git_repo' | 'google_doc'

const LINKS: readonly [field: Link, label: string, Icon: LucideIcon][] = [
  ['jira_link', 'Jira', SquareKanban],
  ['git_repo', 'Git', GitBranch],
  ['google_doc', 'Docs', BookText],
]

export function ProjectDetails({ project }: { project: ChatProject }) {
  const facts = Object.entries({
    Type: project.type,
    'Tech Stack': project.tech_type,
    Status: project.status && inWords(project.status),
    'Due Date': dueDate(project),
  }).filter(([, value]) => value)
  const links = LINKS.filter(([field]) => project[field])
  if (facts.length === 0 && !project.description && links.length === 0) return null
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
      {links.length > 0 && (
        <nav aria-label="Project links">
          {links.map(([field, label, Icon]) => (
            <ProjectLink key={field} address={project[field] ?? ''}>
              <Icon aria-hidden /> {label}
            </ProjectLink>
          ))}
        </nav>
      )}
    </section>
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

/** "on_hold" reads "On Hold". */
const inWords = (status: string) =>
  status.replace('_', ' ').replaceAll(/\b\w/g, (letter) => letter.toUpperCase())

function dueDate({ due_date }: ChatProject): string | null {
  const date = parseServiceTime(due_date, { bare: 'local' })
  return date && formatDate(date, { dateStyle: 'medium' })
}
