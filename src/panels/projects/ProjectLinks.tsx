import { BookText, GitBranch, SquareKanban, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { NewTabLink } from '../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../lib/urls.ts'
import { hasProjectLinks, type ProjectAddresses } from './projects.ts'
import './project-links.css'

const LINKS: readonly [field: keyof ProjectAddresses, Icon: LucideIcon][] = [
  ['jira_link', SquareKanban],
  ['git_repo', GitBranch],
  ['google_doc', BookText],
]

interface ProjectLinksProps {
  project: ProjectAddresses
  /** Texts of the links to the project's tasks, code and documents, in this order. */
  names: readonly [string, string, string]
}

export default function ProjectLinks({ project, names }: ProjectLinksProps) {
  if (!hasProjectLinks(project)) return null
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

/**
 * Link that users have entered for a project. If it isn't a web address, it's displayed as plain
 * text.
 */
function ProjectLink({ address, children }: { address: string; children: ReactNode }) {
  const href = parseWebsiteUrl(address)
  if (href) return <NewTabLink href={href}>{children}</NewTabLink>
  return (
    <span>
      {children}: {address}
    </span>
  )
}
