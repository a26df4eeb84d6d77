/*
 * Serves the jobs with their threads, members and files, and fills the table from the company's
 * list during setup. Conversations and companies are fetched first, because each sample job is
 * tied to a company row and to the threads filed under it. A thread carries its project's id, so
 * thread lists and counts are read from the threads on request. Files are linked in an array that
 * lives as long as this setup.
 */
import { JOBS, PEOPLE } from '../company.ts'
import { dateFromNow } from '../dates.ts'
import { refuse, type World } from '../world.ts'
import companies from './companies.ts'
import conversations from './conversations.ts'
import files from './files.ts'

export interface Project {
  id: number
  project_name: string
  company_id: number | null
  company_name: string | null
  type: string | null
  tech_type: string | null
  status: 'active' | 'on_hold' | 'completed' | 'archived'
  due_date: string | null
  description: string | null
  jira_link: string | null
  git_repo: string | null
  google_doc: string | null
}

/** The company's jobs. Their members share the conversations that are filed here. */
export default function projects(world: World) {
  const { threads } = world.use(conversations)
  const { companies: known } = world.use(companies)
  const table = world.table<Project>({ item: 'project', blank: BLANK })
  const threadsOf = (id: number) => threads.all().filter((thread) => thread.project_id === id)
  // Every project shows the same three people, the first of them as lead.
  const members = PEOPLE.slice(0, 3).map((person, place) => ({
    ...person,
    project_role: place === 0 ? 'lead' : 'member',
  }))
  // One entry per file and project. The content is held here, so listing a project's files needs
  // no second lookup.
  const shared: { project: number; file: number; content: File }[] = []

  world.on('GET /api/projects', () => ({
    projects: table.all().map((project) => ({
      ...project,
      thread_count: threadsOf(project.id).length,
      member_count: members.length,
    })),
  }))
  world.on('GET /api/projects/:id', ({ params }) => {
    const project = table.get(params.id)
    return { project, threads: threadsOf(project.id), members }
  })
  const filesOf = (id: number) => shared.filter(({ project }) => project === id)
  world.on('GET /api/projects/:id/files', ({ params }) => ({
    files: filesOf(table.get(params.id).id).map(({ content, file }) => ({
      id: file,
      name: content.name,
      mime: content.type,
      size: content.size,
    })),
  }))
  world.on('POST /api/projects/:id/files', ({ params, json }) => {
    const project = table.get(params.id).id
    const { id: file, content } = world.use(files).get(json()['file_id'])
    // The same file may be in several projects, but only once in each. The inner `known` is an
    // entry of `shared`, not the companies table above.
    if (filesOf(project).some((known) => known.file === file))
      throw refuse(409, 'This file is in the project already.')
    shared.push({ project, file, content })
    return { success: true }
  })

  // `conversation` is split off so that it stays out of the stored row; it is merely the title by
  // which threads are found. For 'Harbor Street roof', threads titled 'Harbor Street: order list'
  // get the new project's id. The row has to be added first, since `table.add` gives that id.
  for (const { conversation, ...project } of SAMPLE) {
    const company = known.all().find((it) => it.company_name === project.company_name)
    const { id } = table.add({ ...project, company_id: company?.id ?? null })
    const filed = threads.all().filter((thread) => thread.title === conversation)
    for (const thread of filed) threads.change(thread.id, { project_id: id })
  }
  return table
}

const BLANK: Partial<Project> = {
  company_id: null,
  company_name: null,
  type: null,
  tech_type: null,
  status: 'active',
  due_date: null,
  description: null,
  jira_link: null,
  git_repo: null,
  google_doc: null,
}

type Sample = Partial<Project> & { conversation?: string }

/** What is known of a job beyond the company's list of them. */
const DETAILS: Record<string, Sample> = {
  'Harbor Street roof': {
    description: '18.5 squares, two chimneys. The rear slope first, while the neighbours are away.',
    conversation: 'Harbor Street: order list',
  },
  'Milton Bakery gutters': {
    description: 'New gutters along the loading side. Work before 5 or after 14:00.',
  },
  'Oak Lane repair': {
    description: 'The ridge and the north side. Two days, with Priya on Tuesday.',
  },
}

/**
 * The details are spread last and so win over the list; a job without an entry spreads
 * `undefined`, which adds nothing. `DETAILS` has to stand above, since this runs while the module
 * loads.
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
