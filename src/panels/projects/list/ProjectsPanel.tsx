/*
 * Renders a searchable, paged list of projects, either all of the account or the user's own,
 * depending on `mode`. Search text and status live in one state object and, together with the
 * mode, form the key of the paged list, so changing one of them makes `loadProjects` fetch another
 * list. The loaded items become rows, while the totals of the last response feed the header note
 * and the status cards. Opening and creating projects is left to callbacks from the panel
 * definition.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  PanelFrame,
  SecondarySections,
  Row,
  SearchField,
  Section,
  Select,
  StatisticCard,
  StatisticCards,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { ProjectDueDate } from '../ProjectDueDate.tsx'
import { HINT, WELCOME } from '../intro.ts'
import {
  loadProjects,
  PROJECT_STATUSES,
  getProjectStatusBadge,
  type ListedProject,
  type ProjectFilters,
  type ProjectMode,
  type ProjectPage,
} from '../projects.ts'
import './projects.css'

interface ProjectsPanelProps extends PanelProps {
  mode: ProjectMode
  onView: (projectId: number) => void
  /**
   * Without this callback, the “New” button and the action of the empty state are missing. In
   * `mine` mode it is ignored even if it is set.
   */
  onCreate?: () => void
}

/** "Project Manager" with all projects of the account, or "My Projects" with the user's own. */
export default function ProjectsPanel(props: ProjectsPanelProps) {
  const { mode, onView, onCreate, ...frame } = props
  // Both filters share one state, and `setFilters` replaces the object without merging, so each
  // change has to pass the other value along. Typing “ roof ” while the status is `active` stores
  // `{ status: 'active', search: 'roof' }`.
  const [{ search, status }, setFilters] = useState({ search: '', status: '' })
  const filters: ProjectFilters = { mode, search, status }
  // Each combination of filters counts as a list of its own. `keepPreviousData` leaves the old
  // rows in place while the new ones load; `isPreviousData` then marks them as busy and replaces
  // the total with “…”.
  const list = usePagedList(
    ['projects', filters],
    (page, signal) => loadProjects(filters, page, signal),
    { keepPreviousData: true, reloadOn: ['projects'] },
  )
  useNewRecordToast('projects', onView)
  usePanelAdapter({ view: mode, filters: { search, status }, loading: list.loading })

  // Keeps the mode, which comes from the props and isn't something the user can clear here.
  const clearProjectFilters = () => setFilters({ search: '', status: '' })
  const isAll = mode === 'all'
  const isFiltered = search !== '' || status !== ''
  // Both are undefined until there is a response, which leaves out the status cards.
  const { total, stats } = list.data?.lastResponse ?? {}
  // The comparison with `undefined` keeps a total of 0 visible as text; a plain truthiness check
  // would drop it.
  const totalText = total !== undefined && formatCountWithNoun(total, 'project')
  return (
    <PanelFrame
      {...frame}
      className="qv-projects"
      icon="clipboard"
      title={isAll ? 'Project Manager' : 'My Projects'}
      scrollKey={JSON.stringify(filters)}
      // While the list for new filters is loading, the total still belongs to the previous ones.
      note={list.isPreviousData ? '…' : totalText}
      noteLabel="Project totals"
      closeLabel="Close"
      addButton={isAll && onCreate ? { label: 'New', onClick: onCreate } : undefined}
      subheader={
        <>
          <SecondarySections>
            <ToolHint content={HINT} />
            {isAll && stats && <Totals stats={stats} />}
          </SecondarySections>
          <Toolbar>
            <SearchField
              label="Search projects"
              placeholder="Search name, company, type…"
              assistantFieldName="searchInput"
              debounceMs={350}
              value={search}
              onChange={(text) => setFilters({ status, search: text.trim() })}
            />
            <Select
              aria-label="Project status filter"
              assistantFieldName="status"
              options={[
                { value: '', label: 'All status' },
                ...PROJECT_STATUSES.filter(({ value }) => isAll || value !== 'archived'),
              ]}
              value={status}
              onChange={(next) => setFilters({ search, status: next })}
            />
            {isFiltered && (
              <Button tone="quiet" size="small" onClick={clearProjectFilters}>
                Clear
              </Button>
            )}
          </Toolbar>
        </>
      }
    >
      <ListOrStatus
        loadState={list}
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
        onClear={isFiltered && clearProjectFilters}
      >
        <List aria-busy={list.isPreviousData}>
          {list.items.map((project) => (
            <ProjectRow key={project.id} project={project} onView={onView} />
          ))}
        </List>
        <LoadMoreAtListEnd list={list} />
        {!list.hasMore && list.items.length > LONG_LIST_LENGTH && <p>End of list - {totalText}</p>}
      </ListOrStatus>
    </PanelFrame>
  )
}

/** Longer lists have a text at their end. */
const LONG_LIST_LENGTH = 25

const NOT_ASSIGNED = {
  icon: 'folder',
  title: "You're not assigned to any projects yet",
  text: 'Contact your admin to get added to a project.',
} as const

/**
 * Goes through the known statuses instead of the keys in `stats`. The cards therefore keep a fixed
 * order, a status that is missing from the response shows 0, and a status that isn't in
 * `PROJECT_STATUSES` gets no card.
 */
const Totals = ({ stats }: Pick<ProjectPage, 'stats'>) => (
  <Section title="Project totals" isCollapsedOnPhone toolGroup="planning">
    <StatisticCards isCompact>
      {PROJECT_STATUSES.map(({ value, label, tone }) => (
        <StatisticCard key={value} label={label} value={stats[value] ?? 0} tone={tone} />
      ))}
    </StatisticCards>
  </Section>
)

interface ProjectRowProps {
  project: ListedProject
  onView: (projectId: number) => void
}

function ProjectRow({ project, onView }: ProjectRowProps) {
  const { id, project_name, company_name, type, tech_type, member_count } = project
  // A status that isn't in the list still gets a neutral badge, for example “In Review” for
  // `in_review`.
  const { label, tone } = getProjectStatusBadge(project.status)
  // Empty parts are skipped together with their separator: `Acme`, an empty type and `Web` give
  // “Acme · Web”. If all three are empty, the line break is left out too, so that the note starts
  // with the member count.
  const details = [company_name, type, tech_type].filter(Boolean).join(' · ')
  return (
    <Row
      data-qv-record={`project ${id}`}
      title={project_name}
      note={
        <>
          {details}
          {details && <br />}
          {formatCountWithNoun(member_count, 'member')}
          <ProjectDueDate project={project} prefix=" · Due: " />
        </>
      }
      endContent={<Badge tone={tone}>{label}</Badge>}
      onOpen={() => onView(id)}
    />
  )
}
