import { useEffect, useRef } from 'react'
import { useProjects, createCompanyHintGetter, type Project } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { MenuWithKeyboardNavigation, Popover } from '../../kit/ui/index.ts'

interface ProjectMenuProps {
  anchor: HTMLElement | null
  onClose: () => void
  onChoose: (project: Project) => void
}

/** Menu of the projects that a file can be shared with. */
export function ShareToProjectMenu({ anchor, onClose, onChoose }: ProjectMenuProps) {
  const { data, loading, error } = useProjects()
  const projects = data?.filter(({ status }) => status === 'active') ?? []
  const getCompanyHint = createCompanyHintGetter(projects)

  // Focus the first project once the projects have loaded, which may be after the menu has opened.
  const first = useRef<HTMLButtonElement>(null)
  useEffect(() => first.current?.focus(), [data])

  return (
    <Popover anchor={anchor} align="end" className="qv-menu" onClose={onClose}>
      <MenuWithKeyboardNavigation label="Share to Project" onClose={onClose}>
        <p className="qv-menu-heading">Share to Project</p>
        {projects.map((project, index) => (
          <button
            key={project.id}
            ref={index === 0 ? first : undefined}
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
            <span>
              {project.project_name}
              <small>{getCompanyHint(project)}</small>
            </span>
          </button>
        ))}
        {projects.length === 0 && (
          <p className="qv-file-no-projects" role="status">
            {loading ? 'Loading...' : (error ?? 'No active projects')}
          </p>
        )}
      </MenuWithKeyboardNavigation>
    </Popover>
  )
}
