import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  List,
  ListEnd,
  ListStates,
  PanelFrame,
  QuietLine,
  Row,
  SearchField,
  Section,
  Select,
  Stat,
  Stats,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useToastForAdded,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { DueDate } from '../DueDate.tsx'
import { HINT, WELCOME } from '../intro.ts'
import {
  loadProjects,
  PROJECT_STATUSES,
  statusOf,
  type ListedProject,
  type ProjectFilters,
  type ProjectMode,
  type ProjectPage,
} from '../projects.ts'

interface ProjectsPanelProps extends PanelProps {
  mode: ProjectMode
  onView: (projectId: number) => void
  onCreate?: () => void
}

export default function ProjectsPanel(props: ProjectsPanelProps) {
  const { mode, onView, onCreate, ...frame } = props
  const [{ search, status }, setFilters] = useState({ search: '', status: '' })
  const filters: ProjectFilters = { mode, search, status }
  const list = usePagedList(
    ['projects', filters],
    (page, signal) => loadProjects(filters, page, signal),
    { keepOld: true, reloadOn: ['projects'] },
  )
  useToastForAdded('projects', onView)
  usePanelAdapter({ view: mode, filters: { search, status }, loading: list.loading })

  const clear = () => setFilters({ search: '', status: '' })
  const isAll = mode === 'all'
  const isFiltered = search !== '' || status !== ''
  const { total, stats } = list.data?.last ?? {}
  const counted = total !== undefined && plural(total, 'project')
  return (
    <PanelFrame
      {...frame}
      icon="clipboard"
      title={isAll ? 'Project Manager' : 'My Projects'}
      subject={JSON.stringify(filters)}
      note={list.outdated ? '…' : counted}
      noteLabel="Project totals"
      closeLabel="Close"
      add={isAll && onCreate ? { label: 'New', onClick: onCreate } : undefined}
      top={
        <Toolbar>
          <SearchField
            label="Search projects"
            placeholder="Search name, company, type…"
            field="searchInput"
            restMs={350}
            value={search}
            onChange={(text) => setFilters({ status, search: text.trim() })}
          />
          <Select
            aria-label="Project status filter"
            field="status"
            options={[
              { value: '', label: 'All status' },
              ...PROJECT_STATUSES.filter(({ value }) => isAll || value !== 'archived'),
            ]}
            value={status}
            onChange={(next) => setFilters({ search, status: next })}
          />
          {isFiltered && (
            <Button tone="quiet" size="small" onClick={clear}>
              Clear
            </Button>
          )}
        </Toolbar>
      }
    >
      <QuietLine>
        <ToolHint content={HINT} />
        {isAll && stats && <Totals stats={stats} />}
      </QuietLine>
      <ListStates
        load={list}
        count={list.items.length}
        empty={
          isAll ? (
            <ToolWelcome
              content={WELCOME}
              actions={onCreate ? [{ label: 'Create a project', onClick: onCreate }] : []}
            />
          ) : (
            NOT_ASSIGNED
          )
        }
        onClear={isFiltered && clear}
      >
        <List aria-busy={list.outdated}>
          {list.items.map((project) => (
            <ProjectRow key={project.id} project={project} onView={onView} />
          ))}
        </List>
        <ListEnd list={list} />
        {!list.hasMore && list.items.length > 25 && <p>End of list - {counted}</p>}
      </ListStates>
    </PanelFrame>
  )
}

const NOT_ASSIGNED = {
  icon: 'folder',
  title: "You're not assigned to any projects yet",
  text: 'Contact your admin to get added to a project.',
} as const

const Totals = ({ stats }: Pick<ProjectPage, 'stats'>) => (
  <Section title="Project totals" bare family="planning">
    <Stats>
      {PROJECT_STATUSES.map(({ value, label, tone }) => (
        <Stat key={value} label={label} value={stats[value] ?? 0} tone={tone} />
      ))}
    </Stats>
  </Section>
)

interface ProjectRowProps {
  project: ListedProject
  onView: (projectId: number) => void
}

function ProjectRow({ project, onView }: ProjectRowProps) {
  const { id, project_name, company_name, type, tech_type, member_count } = project
  const { label, tone } = statusOf(project.status)
  const work = [company_name, type, tech_type].filter(Boolean).join(' · ')
  return (
    <Row
      data-qv-record={`project ${id}`}
      title={project_name}
      note={
        <>
          {work}
          {work && <br />}
          {plural(member_count, 'member')}
          <DueDate project={project} before=" · Due: " />
        </>
      }
      end={<Badge tone={tone}>{label}</Badge>}
      onOpen={() => onView(id)}
    />
  )
}
