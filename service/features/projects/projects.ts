/*
 * Holds the company's projects and decides who may see and change them. The team sees every
 * project, a client only those with this client as a member, and only administrators create one.
 * Requests for a single project go through `getVisibleProject` or `getEditableProject` before
 * anything is read or changed. The first ID in `members` is the lead, so code that writes this
 * list must keep its order. Hours, expenses and purchases refer to a project by its name, so
 * saving a new name also updates them.
 */
import { JOBS, PEOPLE } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import conversations from '../chat/conversations.ts'
import companies from '../companies/companies.ts'
import expenses from '../expenses/expenses.ts'
import supplies from '../shopping/supplies.ts'
import time from '../time-tracking/time.ts'
import people from '../users/people.ts'

export interface Project {
  id: number
  project_name: string
  company_id: number | null
  company_name: string | null
  type: string | null
  tech_type: string | null
  status: 'active' | 'on_hold' | 'completed' | 'archived'
  start_date: string | null
  due_date: string | null
  description: string | null
  budget: number | null
  jira_link: string | null
  git_repo: string | null
  google_doc: string | null
  notes: string | null
  /** Ids of the users who work on the project. The first one leads it. */
  members: number[]
}

/** Endpoints for the company's projects. The members of a project share its conversations. */
export default function projects(world: World) {
  const currentSession = world.use(session)
  const team = world.use(people)
  const { threads, getReadableThreads } = world.use(conversations)
  const { companies: companyTable } = world.use(companies)
  // Returns null for a project without a company and for a company that can't be found.
  const getCompanyName = (id: number | null) => companyTable.find(id)?.company_name ?? null
  const table = world.table<Project>({
    item: 'project',
    blank: DEFAULT_FIELDS,
    check: {
      // A check gives a message if the value is refused, and false if it is fine.
      project_name: (name) => !name?.trim() && 'Project name is required.',
      budget: (budget) => Number(budget) < 0 && 'Budget can’t be less than 0.',
      // Compares the dates as text, and only if both are set. The same day for start and end is
      // allowed.
      due_date: (due, { start_date: start }) =>
        Boolean(due && start) &&
        String(due) < String(start) &&
        'Must be on or after the start date.',
    },
    // The getter comes after the spread, so it replaces any `company_name` in the input. To move a
    // project to another company, change `company_id`.
    save: (project) => ({
      ...project,
      // Read the company's name each time, because the company can be renamed later.
      get company_name() {
        return getCompanyName(project.company_id)
      },
    }),
  })
  const getProjectThreads = (id: number) =>
    getReadableThreads().filter((thread) => thread.project_id === id)
  // IDs without a matching user are left out, but the index still counts them. If 11 is missing
  // from the team, [11, 12] gives 12 as a member, not as the lead.
  const getProjectMembers = ({ members }: Project) =>
    members.flatMap((member, index) => {
      const person = team.all().find(({ id }) => id === member)
      return person ? [{ ...person, project_role: index === 0 ? 'lead' : 'member' }] : []
    })
  const isCurrentUserProjectMember = ({ members }: Project) =>
    members.includes(currentSession.user.id)
  const canEditProjects = () => currentSession.role !== 'client'
  const getVisibleProjects = () =>
    table.all().filter((project) => canEditProjects() || isCurrentUserProjectMember(project))
  // `includes` compares objects by identity, so this relies on `get` and `all` returning the same
  // object for a project. If either returned a copy, every project would be refused.
  const getVisibleProject = (id: string) => {
    const project = table.get(id)
    if (!getVisibleProjects().includes(project)) throw refuse(404, 'This project no longer exists.')
    return project
  }
  // Checks the role first, so a client gets a 403 even for a project of their own.
  const getEditableProject = (id: string) => {
    if (!canEditProjects()) throw refuse(403, 'Only the team can change a project.')
    return getVisibleProject(id)
  }
  /**
   * Converts a project to the format that is sent to the app. If the signed-in user is a client,
   * leaves out the notes, because clients must not read them.
   */
  const toProjectResponse = (project: Project) =>
    canEditProjects() ? project : { ...project, notes: null }

  world.on('GET /api/projects', () => ({
    projects: getVisibleProjects().map((project) => ({
      ...toProjectResponse(project),
      thread_count: getProjectThreads(project.id).length,
      member_count: project.members.length,
    })),
  }))
  world.on('GET /api/projects/list', ({ query }) => {
    // `mode=mine` narrows the list before the search and the filter. The counts below are based on
    // this list too.
    const candidates = getVisibleProjects().filter(
      (project) => query.get('mode') !== 'mine' || isCurrentUserProjectMember(project),
    )
    const matches = candidates.filter(
      (project) =>
        matchesFilter(query, 'status', project.status) &&
        matchesSearch(
          query,
          project.project_name,
          project.company_name,
          project.type,
          project.tech_type,
        ),
    )
    const { rows, pagination } = paginate(matches, query, 25)
    // Counts the candidates, not the matches, so the numbers stay the same while the user filters.
    // With three active projects and one on hold, filtering by “on_hold” still reports three
    // active ones.
    const stats = STATUSES.map((status) => [
      status,
      candidates.filter((it) => it.status === status).length,
    ])
    return {
      data: rows.map((project) => ({
        ...toProjectResponse(project),
        member_count: project.members.length,
      })),
      meta: { ...pagination, stats: Object.fromEntries(stats) },
    }
  })
  world.on('GET /api/projects/:id', ({ params }) => {
    const project = getVisibleProject(params.id)
    return {
      project: toProjectResponse(project),
      threads: getProjectThreads(project.id),
      members: getProjectMembers(project),
    }
  })

  // Options for the form, shared by editing and creating. Super administrators are listed as
  // administrators, and only clients get a suggested company.
  const getProjectFormOptions = () => ({
    users: team.all().map(({ id, name, role }) => ({
      id,
      name,
      role: role === 'super_admin' ? 'admin' : role,
      company_id: role === 'client' ? findCompanyIdByClientName(name) : null,
    })),
    companies: companyTable.all().map(({ id, company_name }) => ({ id, company_name })),
    can_edit: canEditProjects(),
  })
  /**
   * Finds the company whose name starts with the client's last name: "Whitfield Homes" for Dana
   * Whitfield.
   */
  const findCompanyIdByClientName = (clientName: string) =>
    companyTable
      .all()
      .find((it) => it.company_name.startsWith(clientName.split(' ')[1] ?? clientName))?.id ?? null

  world.on('GET /api/projects/:id/full', ({ params, query }) => {
    // Viewing and editing share this address but not their rules. A client can view a project
    // here, without its notes.
    if (query.get('for') !== 'edit') {
      const project = getVisibleProject(params.id)
      return {
        project: toProjectResponse(project),
        members: getProjectMembers(project),
        threads: getProjectThreads(project.id).slice(0, 20),
        can_edit: canEditProjects(),
        role: currentSession.role,
      }
    }
    // The project can be sent with its notes, because `getEditableProject` has already refused
    // clients.
    const project = getEditableProject(params.id)
    const { members } = project
    return {
      ...getProjectFormOptions(),
      project,
      project_members: members,
      project_lead_id: members[0] ?? null,
    }
  })
  world.on('GET /api/projects/new/full', () => {
    if (!canCreateProjects()) throw refuse(403, 'Only an administrator can create a project.')
    return {
      ...getProjectFormOptions(),
      project: null,
      project_members: [],
      project_lead_id: currentSession.user.id,
    }
  })
  // The handler above can use this constant although it is declared later, because handlers run
  // only after `projects` has finished.
  const canCreateProjects = () => isAdmin(currentSession)

  /** Creates a project. The user who creates it becomes its first member, and thereby its lead. */
  function createProject(input: Partial<Project>): Project {
    if (!canCreateProjects()) throw refuse(403, 'Only an administrator can create a project.')
    // Takes the creator out of the list before putting them first, so they aren't in it twice. If
    // 11 creates a project with [12, 11, 13], the members are [11, 12, 13].
    const otherMemberIds = (input.members ?? []).filter((id) => id !== currentSession.user.id)
    return table.add({ ...input, members: [currentSession.user.id, ...otherMemberIds] })
  }
  world.on('POST /api/projects/create', ({ json }) => {
    return { success: true, project_id: createProject(json<Project>()).id }
  })
  world.on('POST /api/projects/:id/save-json', ({ params, json }) => {
    // Keep the old name and members before the change, because both are needed afterwards.
    const { id, project_name: currentName, members: before } = getEditableProject(params.id)
    const input = json<Project>()
    // A request without `members` leaves them as they are.
    const { members = before } = input
    // The first member is the lead of the project, so keep this member in the first position.
    const lead = before.filter((member, index) => index === 0 && members.includes(member))
    // The set drops repeated IDs and keeps the first position of each. With [11, 12] before and
    // [12, 13, 11] sent, the result is [11, 12, 13]. If 11 isn't sent, [12, 13] stays as it is and
    // 12 becomes the lead.
    const saved = table.change(id, { ...input, members: [...new Set([...lead, ...members])] })
    // This must follow `table.change`. Before it, the project would still have the old name, and
    // the check in the function would stop the renaming.
    renameProjectEverywhere(currentName, saved.project_name)
    return { success: true, project_id: id }
  })
  /** Renames the project in hours, expenses and purchases, because they refer to it by name. */
  function renameProjectEverywhere(from: string, to: string) {
    // Also ends here if the name didn't change, because the project itself still has it. If
    // another project shares the old name, nothing tells whose records they are.
    if (table.all().some(({ project_name }) => project_name === from)) return
    world.use(time).renameProject(from, to)
    // Expenses and purchases both keep the name in `project_tag`, so one loop covers them.
    for (const tagged of [world.use(expenses).entries, world.use(supplies)])
      for (const { id, project_tag } of tagged.all())
        if (project_tag === from) tagged.change(id, { project_tag: to })
  }
  world.on('POST /api/projects/:id/archive', ({ params }) => {
    table.change(getEditableProject(params.id).id, { status: 'archived' })
  })

  // `conversation` isn't a field of a project. It is the title of the threads to file under it, so
  // it is taken out before the project is added.
  for (const { conversation, ...project } of SAMPLE) {
    // The samples know their company by name, while a project refers to it by ID.
    const company = companyTable.all().find((it) => it.company_name === project.company_name)
    const { id } = table.add({ ...project, company_id: company?.id ?? null })
    const filed = threads.all().filter((thread) => thread.title === conversation)
    for (const thread of filed) threads.change(thread.id, { project_id: id })
  }
  // Other features get the table itself, with `createProject` added to it. `createProject` checks
  // the role and sets the lead, which a plain `add` doesn't do.
  return Object.assign(table, { createProject })
}

const STATUSES = ['active', 'on_hold', 'completed', 'archived'] as const

/**
 * The default members are used where a project is added without any, as with samples that don't
 * list theirs. `createProject` always passes its own list.
 */
const DEFAULT_FIELDS: Partial<Project> = {
  company_id: null,
  type: null,
  tech_type: null,
  status: 'active',
  start_date: null,
  due_date: null,
  description: null,
  budget: null,
  jira_link: null,
  git_repo: null,
  google_doc: null,
  notes: null,
  members: PEOPLE.slice(0, 3).map(({ id }) => id),
}

type Sample = Partial<Project> & { conversation?: string }

/** Additional fields of the sample projects, by project name. */
const DETAILS: Record<string, Sample> = {
  'Harbor Street roof': {
    description:
      '18.5 squares, two chimneys. Start with the rear slope while the neighbors are away.',
    conversation: 'Harbor Street: order list',
    start_date: dateFromNow(-6),
    budget: 11_900,
    google_doc: 'https://docs.example/harbor-street-plan',
    notes: 'Dana will pay on the last day. Save two bundles of shingles for her garage.',
    members: [11, 12, 13, 14],
  },
  'Milton Bakery gutters': {
    description: 'New gutters on the loading side. Work after 2 PM.',
  },
  'Oak Lane repair': {
    description: 'The ridge and the north side. Two days, with Priya on Tuesday.',
  },
}

/**
 * This runs while the module loads, so `DETAILS` has to be defined above it. Its fields come last
 * and win over those of the job. A job without details adds nothing here.
 */
const SAMPLE = JOBS.map(({ name, customer, kind, material, status, dueIn }): Sample => ({
  project_name: name,
  company_name: customer.company,
  type: kind,
  tech_type: material,
  status,
  due_date: dateFromNow(dueIn),
  ...DETAILS[name],
}))
