import { CUSTOMERS, JOBS, PEOPLE } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'

/** A record of an external service, and the view that lists it. */
export interface OutsideRecord {
  id: string
  /**
   * The view that lists the record, such as "channels". If the record belongs to another one, the
   * id of that record follows: "messages:jobs" lists the messages in the channel "jobs".
   */
  in: string
  name?: string
  /**
   * Further details, which are only sent when this record is loaded on its own, and not in a list.
   */
  details?: Record<string, unknown>
  [field: string]: unknown
}

export interface OutsideSource {
  /**
   * Key of the external service in the catalog of integrations, if it differs from the key in
   * `SOURCES`.
   */
  integration?: string
  label?: string
  url?: string
  /**
   * Views of the external service that are available from the start, such as "channels". The first
   * one is displayed by default.
   */
  views: readonly string[]
  records: OutsideRecord[]
  /** Additional fields of the responses for this service, such as `timezone`. */
  facts?: { coverage?: string; [fact: string]: unknown }
}

const [maya, tom, priya] = PEOPLE
const [whitfield, milton, dunmore, hale] = CUSTOMERS

const getJobId = (position: number) => `JN-${2040 + position}`
const WORKFLOW_STATUSES = ['Estimating', 'Sold', 'In production', 'Invoiced', 'Completed']
const JOB_STATUSES = ['Sold', 'In production', 'Estimating', 'Completed']

const jobnimbus: OutsideSource = {
  label: 'Brightwater Roofing',
  url: 'https://jobnimbus.example/',
  views: ['jobs', 'tasks', 'contacts'],
  facts: {
    account_id: 'Brightwater Roofing',
    coverage: 'The 100 most recently updated jobs.',
    workflows: ['Replacement', 'Repair'].map((name) => ({
      name,
      statuses: WORKFLOW_STATUSES.map((status) => ({ name: status })),
    })),
  },
  records: [
    ...JOBS.map(({ name, customer, kind, dueIn, quote }, position) => ({
      in: 'jobs',
      id: getJobId(position),
      number: String(2040 + position),
      name,
      workflow: kind,
      status: JOB_STATUSES[position],
      assignee: position % 2 ? tom.name : maya.name,
      sales_rep: priya.name,
      email: customer.email,
      phone: customer.phone,
      created_at: dateTimeFromNow(quote.sentIn - 6),
      updated_at: dateTimeFromNow(-position, '15:40'),
      due_at: dateFromNow(dueIn),
      days_in_status: 3 + position,
      url: `https://jobnimbus.example/jobs/${getJobId(position)}`,
      details: {
        description: `${kind} for ${customer.name}, ${customer.address}.`,
        comments: [
          {
            author: tom.name,
            created_at: dateTimeFromNow(-position - 1, '11:05'),
            text: 'Measured the roof and took photos.',
          },
        ],
        comments_count: 1,
      },
    })),
    {
      in: 'tasks',
      id: 'T-310',
      name: 'Order flashing for Harbor Street',
      status: 'Open',
      assignee: tom.name,
      updated_at: dateTimeFromNow(-1),
      due_at: dateFromNow(1),
    },
    {
      in: 'tasks',
      id: 'T-311',
      name: 'Call Joan Milton about the scaffolding',
      status: 'Open',
      assignee: maya.name,
      updated_at: dateTimeFromNow(-2),
      due_at: dateFromNow(-1),
    },
    ...CUSTOMERS.map(({ name, email, phone, company }, position) => ({
      in: 'contacts',
      id: `C-${410 + position}`,
      name,
      project: company,
      status: 'Customer',
      email,
      phone,
      updated_at: dateTimeFromNow(-position * 3),
    })),
  ],
}

const createSampleMessage = (id: string, author: string, ageInMinutes: number, text: string) => ({
  in: 'messages:jobs',
  id,
  name: text,
  assignee: author,
  created_at: getIsoTimeMinutesAgo(ageInMinutes),
})

const slack: OutsideSource = {
  label: 'Brightwater crew',
  url: 'https://slack.example/',
  views: ['channels'],
  facts: {
    members: PEOPLE.slice(0, 3).map(({ id, name }) => ({ id: String(id), name })),
    members_coverage: 'Members as of the last check.',
  },
  records: [
    {
      in: 'channels',
      id: 'jobs',
      name: '#jobs',
      status: 'Public',
      created_at: dateTimeFromNow(-420),
      navigate: { view: 'messages', channel_id: 'jobs' },
    },
    {
      in: 'channels',
      id: 'yard',
      name: '#yard',
      status: 'Public',
      created_at: dateTimeFromNow(-300),
      navigate: { view: 'messages', channel_id: 'yard' },
    },
    {
      ...createSampleMessage(
        'm1',
        tom.name,
        95,
        'We’re two bundles of shingles short for Harbor Street.',
      ),
      thread: [
        {
          id: 'r1',
          author: maya.name,
          at: getIsoTimeMinutesAgo(80),
          text: 'Ordered. Alder will deliver them at 2.',
        },
        {
          id: 'r2',
          author: tom.name,
          at: getIsoTimeMinutesAgo(74),
          text: 'Good, we’ll start with the north side.',
        },
      ],
    },
    createSampleMessage('m2', priya.name, 40, 'Joan Milton wants white gutters.'),
    createSampleMessage(
      'm3',
      maya.name,
      12,
      'Rain starts at four. Cover the chapel roof before you leave.',
    ),
  ],
}

const createBoardCard = (id: string, name: string, listId: string, extraFields: object = {}) => ({
  in: 'cards:crew',
  id,
  name,
  status: LISTS[listId],
  group: LISTS[listId],
  list_id: listId,
  updated_at: dateTimeFromNow(-1, '16:10'),
  ...extraFields,
})
const LISTS: Record<string, string> = { next: 'Next', doing: 'Doing', done: 'Done' }

const trello: OutsideSource = {
  label: 'Brightwater Roofing',
  url: 'https://trello.example/',
  views: ['boards'],
  facts: { groups: Object.entries(LISTS).map(([id, name]) => ({ id, name })) },
  records: [
    {
      in: 'boards',
      id: 'crew',
      name: 'Crew',
      status: 'Open',
      owner: maya.name,
      updated_at: dateTimeFromNow(-1, '16:10'),
    },
    createBoardCard('c1', 'Tear off the north side, Harbor Street', 'doing', {
      assignee: tom.name,
      due_at: dateTimeFromNow(1, '16:00'),
      details: { description: 'Two people and the chute.', comments_count: 0 },
    }),
    createBoardCard('c2', 'Hang the gutters at Milton Bakery', 'next', { assignee: priya.name }),
    createBoardCard('c3', 'Return the scaffold', 'done', { assignee: tom.name }),
  ],
}

const createFolder = (view: string, id: string, name: string) => ({
  in: view,
  id,
  name,
  is_folder: true,
  folder: true,
  status: 'Shared',
  owner: maya.name,
  updated_at: dateTimeFromNow(-2),
})
/**
 * Adds the `navigate` field to a folder: the view that opens when the user clicks the folder. Only
 * some external services include this field in their records.
 */
const makeFolderNavigable = (record: OutsideRecord) => ({
  ...record,
  navigate: { view: 'files', folder_id: record.id },
})
const createSampleFile = (view: string, id: string, name: string, daysFromToday = -3) => ({
  in: view,
  id,
  name,
  status: 'Private',
  owner: tom.name,
  size_formatted: '2.4 MB',
  updated_at: dateTimeFromNow(daysFromToday),
})

const googleDrive: OutsideSource = {
  label: 'office@brightwater.example',
  views: ['files', 'recent', 'shared'],
  records: [
    makeFolderNavigable(createFolder('files', 'photos', 'Photos')),
    createSampleFile('files', 'price-list', 'Price list.xlsx', -12),
    makeFolderNavigable(createFolder('files:photos', 'harbor-street', 'Harbor Street')),
    makeFolderNavigable(createFolder('files:photos', 'milton-bakery', 'Milton Bakery')),
    createSampleFile('files:harbor-street', 'north-side', 'North side.jpg', -1),
    createSampleFile('files:harbor-street', 'chimney', 'Chimney.jpg', -1),
    createSampleFile('files:milton-bakery', 'gutters', 'Gutters.jpg', -4),
    createSampleFile('recent', 'north-side', 'North side.jpg', -1),
    createSampleFile('shared', 'slate-colours', 'Slate colors.pdf', -20),
  ],
}

const onedrive: OutsideSource = {
  views: ['files', 'recent', 'shared'],
  records: [
    createFolder('files', 'contracts', 'Contracts'),
    createFolder('files', 'insurance', 'Insurance'),
    createSampleFile('files', 'crew-plan', 'Crew plan.xlsx', -1),
    createSampleFile('files:contracts', 'harbor-contract', 'Harbor Street contract.docx', -9),
    createSampleFile('files:insurance', 'policy', 'Liability policy.pdf', -60),
    createSampleFile('recent', 'crew-plan', 'Crew plan.xlsx', -1),
    { ...createSampleFile('shared', 'chapel-plans', 'Chapel plans.pdf', -35), shared_view: true },
  ],
}

/** A fictional project, which is displayed until Procore is connected. */
export const SAMPLE_PROJECT: Record<string, OutsideRecord[]> = Object.fromEntries(
  [
    ['rfis', 'Which flashing at the parapet?', 'Should we replace the deck?'],
    ['submittals', 'Slate samples', 'Fire rating of the underlayment'],
    ['punch', 'Seal the skylight', 'Replace a cracked slate'],
    ['drawings', 'A-101 Roof plan'],
    ['logs', 'Six people on site, dry'],
    ['documents', 'Safety plan.pdf'],
  ].map(([view = '', ...names]) => [
    view,
    names.map((name, position) => ({
      in: view,
      id: `${view}-${position + 1}`,
      number: String(position + 1),
      name,
      status: position ? 'Closed' : 'Open',
      assignee: position ? priya.name : tom.name,
      updated_at: dateTimeFromNow(-position - 1),
      due_at: dateFromNow(position + 1),
    })),
  ]),
)

/**
 * Sample records for Procore: the same project as in `SAMPLE_PROJECT`, but in the account of the
 * general contractor.
 */
const procore: OutsideSource = {
  label: 'Riverside Builders',
  url: 'https://procore.example/',
  views: ['companies'],
  records: [
    { in: 'companies', id: '77', name: 'Riverside Builders' },
    {
      in: 'projects:77',
      id: '501',
      name: 'Riverside Office Renovation',
      status: 'Active',
      updated_at: dateTimeFromNow(-1),
    },
    ...Object.entries(SAMPLE_PROJECT).flatMap(([view, records]) =>
      records.map((record) => ({ ...record, in: `${view}:501` })),
    ),
  ],
}

const zohoPeople: OutsideSource = {
  label: 'Crew office',
  url: 'https://people.example/',
  views: ['people', 'leave', 'attendance'],
  records: [
    ...PEOPLE.slice(0, 3).map(({ id, name, preferred_name }) => ({
      in: 'people',
      id: `E-${id}`,
      number: `E-${id}`,
      name,
      email: `${preferred_name.toLowerCase()}@brightwater.example`,
      group: id === maya.id ? 'Office' : 'Crew',
      assignee: id === maya.id ? null : maya.name,
      status: 'Active',
      updated_at: dateTimeFromNow(-id),
      fields: [{ name: 'Joined', value: dateFromNow(-id * 90) }],
    })),
    {
      in: 'leave',
      id: 'L-21',
      name: tom.name,
      status: 'Pending',
      from_date: dateFromNow(12),
      to_date: dateFromNow(16),
      fields: [{ name: 'Type', value: 'Vacation' }],
    },
    {
      in: 'leave',
      id: 'L-20',
      name: priya.name,
      status: 'Approved',
      from_date: dateFromNow(-20),
      to_date: dateFromNow(-18),
      fields: [{ name: 'Type', value: 'Vacation' }],
    },
    {
      in: 'attendance',
      id: 'A-1',
      name: tom.name,
      status: 'Present',
      fields: [{ name: 'Date', value: dateFromNow(-1) }],
    },
  ],
}

/**
 * Sample records of a law firm. The service never stores these records, so the app loads them from
 * Clio each time.
 */
const clio: OutsideSource = {
  url: 'https://clio.example/',
  views: ['matters', 'contacts', 'tasks', 'calendar', 'time', 'documents'],
  facts: { timezone: 'America/New_York' },
  records: [
    {
      in: 'matters',
      id: 'M-**17',
      name: 'Matter ••17',
      status: 'Open',
      owner: maya.name,
      due_at: dateTimeFromNow(6),
      fields: [{ name: 'Practice area', value: 'Construction' }],
    },
    { in: 'matters', id: 'M-**09', name: 'Matter ••09', status: 'Closed', owner: maya.name },
    { in: 'tasks', id: 'K-**3', name: 'Task ••3', status: 'Open', due_at: dateTimeFromNow(2) },
  ],
}

const opendental: OutsideSource = {
  views: ['appointments', 'patients', 'recalls', 'balance'],
  records: [
    {
      in: 'appointments',
      id: 'A-**41',
      name: 'Patient ••41',
      status: 'Scheduled',
      owner: 'Chair 2',
      due_at: dateTimeFromNow(1, '10:30'),
    },
    { in: 'patients', id: 'P-**41', name: 'Patient ••41', status: 'Active' },
    { in: 'treatment', id: 'T-**2', name: 'Plan ••2', status: 'Proposed' },
    {
      in: 'recalls',
      id: 'R-**7',
      name: 'Patient ••07',
      status: 'Due',
      due_at: dateTimeFromNow(14),
    },
  ],
}

const jira: OutsideSource = {
  url: 'https://jira.example/',
  views: ['issues', 'mine', 'board:4'],
  facts: { boards: [{ id: '4', name: 'Website' }] },
  records: [
    {
      in: 'board:4',
      id: 'WEB-9',
      number: 'WEB-9',
      name: 'Larger photos of finished roofs',
      project: 'Website',
      status: 'To do',
      updated_at: dateTimeFromNow(-4),
    },
    {
      in: 'issues',
      id: 'WEB-12',
      number: 'WEB-12',
      name: 'The quote form loses the phone number',
      project: 'Website',
      status: 'In progress',
      assignee: priya.name,
      reporter: maya.name,
      updated_at: dateTimeFromNow(-1),
    },
  ],
}

const github: OutsideSource = {
  views: ['repositories'],
  records: [
    {
      in: 'repositories',
      id: 'website',
      name: 'website',
      status: 'Private',
      owner: 'brightwater',
      repo: 'website',
      default_branch: 'main',
      language: 'TypeScript',
      updated_at: dateTimeFromNow(-3),
    },
    createSampleFile('files:website', 'readme', 'README.md'),
    createSampleFile('issues:website', 'i-3', 'Show the opening hours'),
  ],
}

const createSampleContacts = (view: string) =>
  [whitfield, milton, dunmore, hale].map(({ name, email, phone }, position) => ({
    in: view,
    id: `${view}-${position + 1}`,
    name,
    email,
    phone,
    owner: maya.name,
    updated_at: dateTimeFromNow(-position),
  }))

/** The simulated external services, with the data that they return. */
export const SOURCES: Record<string, OutsideSource> = {
  jobnimbus,
  slack,
  trello,
  google_drive: googleDrive,
  onedrive,
  procore,
  zoho_people: zohoPeople,
  clio,
  opendental,
  jira,
  github,
  hubspot: {
    views: ['contacts', 'deals', 'companies', 'tickets'],
    records: [
      ...createSampleContacts('contacts'),
      ...JOBS.map(({ name, quote }, position) => ({
        in: 'deals',
        id: `deal-${position + 1}`,
        name,
        status: quote.status,
        owner: maya.name,
        updated_at: dateTimeFromNow(quote.sentIn),
      })),
    ],
  },
  zoho: {
    views: ['contacts', 'leads', 'deals', 'tasks'],
    records: createSampleContacts('contacts'),
  },
  jobber: {
    views: ['jobs', 'clients', 'requests', 'quotes', 'invoices'],
    records: createSampleContacts('clients'),
  },
  dropbox: { views: ['files'], records: [createSampleFile('files', 'logo', 'Logo.png', -90)] },
  teams: { integration: 'microsoft_teams', views: ['teams'], records: [] },
  confluence: {
    views: ['spaces', 'pages'],
    records: [{ in: 'spaces', id: 'crew', name: 'Crew handbook', status: 'Current' }],
  },
  asana: {
    views: ['workspaces'],
    records: [
      { in: 'workspaces', id: 'brightwater', name: 'Brightwater' },
      { in: 'projects:brightwater', id: 'spring', name: 'Spring', owner: maya.name },
      { in: 'tasks:spring', id: 'a1', name: 'Print the flyers', assignee: priya.name },
    ],
  },
  monday: {
    views: ['boards'],
    facts: {
      columns: [
        { id: 'state', name: 'State', type: 'status', labels: { 0: 'Working', 1: 'Done' } },
      ],
      groups: [{ id: 'week', name: 'This week' }],
    },
    records: [
      { in: 'boards', id: 'vans', name: 'Vans', status: 'Active', owner: tom.name },
      { in: 'items:vans', id: 'v1', name: 'Service the small van', status: 'Working' },
    ],
  },
}
