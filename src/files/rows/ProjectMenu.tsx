import { useEffect, useEffectEvent, useRef } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { MenuBox, Popover } from '../../kit/ui/index.ts'
import type { Project } from './fileRequests.ts'
import type { Projects } from './useProjects.ts'

interface ProjectMenuProps {
  anchor: HTMLElement | null
  projects: Projects
  onClose: () => void
  onChoose: (project: Project) => void
}

/** The projects that a file can be shared to. */
export function ProjectMenu({ anchor, projects, onClose, onChoose }: ProjectMenuProps) {
  const load = useEffectEvent(projects.load)
  useEffect(() => load(), [])

  // They may arrive when the menu is open already.
  const first = useRef<HTMLButtonElement>(null)
  useEffect(() => first.current?.focus(), [projects.list])

  return (
    <Popover anchor={anchor} align="end" className="qv-menu" onClose={onClose}>
      <MenuBox label="Share to Project" onClose={onClose}>
        <p className="qv-menu-heading">Share to Project</p>
        {projects.list.map((project, place) => (
          <button
            key={project.id}
            ref={place === 0 ? first : undefined}
            type="button"
            role="menuitem"
            tabIndex={-1}
            className="qv-menu-item"
            onClick={() => {
              onClose()
              onChoose(project)
            }}
          >
            <UiIcon name="folder" />
            <span>{project.project_name}</span>
          </button>
        ))}
        {projects.list.length === 0 && (
          <p className="qv-file-no-projects" role="status">
            {projects.loading ? 'Loading...' : 'No active projects'}
          </p>
        )}
      </MenuBox>
    </Popover>
  )
}
