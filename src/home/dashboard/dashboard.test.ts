import { expect, test } from 'vitest'
import { describeResearchJob } from './bar/research.ts'
import { getCalendarRowText, getCalendarName } from './calendar/calendarLabels.ts'
import { findActiveDashboardPreset, getRoutineOptions } from './configure/choices.ts'
import { moveEntry, toggleEntryUnlessLast } from './configure/order.ts'
import { readActivity } from './email/records.ts'
import { formatInboxRunCounts } from './email/emailLabels.ts'
import { getUrlIfKnownWebmail } from './email/emailLinks.ts'
import { getEmailModuleContent } from './email/getEmailModuleContent.ts'
import {
  getCompanyUnlessSameAsName,
  buildCrmQuestionPrompt,
  getCrmRecordsAndEmptyText,
  getLeadSourceLabel,
} from './leads/leadLabels.ts'
import { readEmailCheckRun, readResearchJob, getDashboardSection } from './records.ts'
import { lastSixMonths, targetProgress } from './sales/sales.ts'
import { getDashboardSectionsForResources } from './sections.ts'
import { getWorkToolRowTextAndUrl, readWorkToolView } from './work-tools/workToolView.ts'

test.each([
  [['dailyTasks'], ['tasks', 'task_summary']],
  [
    ['lead_tracker', 'leads'],
    ['lead_tracker', 'sales_performance'],
  ],
  [['budget', 'finance'], ['finance']],
  [
    ['plans', 'memory'],
    ['plans', 'memory'],
  ],
])('changes to the resources %j refresh the dashboard’s sections %j', (names, sections) => {
  expect(getDashboardSectionsForResources(names)).toEqual(sections)
})

test('the last dashboard module can’t be removed, and modules can’t be moved past the ends of the list', () => {
  expect(toggleEntryUnlessLast(['a'], 'a')).toEqual(['a'])
  expect(toggleEntryUnlessLast(toggleEntryUnlessLast(['a', 'b'], 'a'), 'a')).toEqual(['b', 'a'])
  expect(moveEntry(['a', 'b', 'c'], 'b', 1)).toEqual(['a', 'c', 'b'])
  expect(moveEntry(['a', 'b'], 'b', 1)).toEqual(['a', 'b'])
  expect(moveEntry(['a', 'b'], 'a', -1)).toEqual(['a', 'b'])
})

test('pinned routines stay in the list of routines to choose from, even if they are paused or unavailable, or were just unpinned', () => {
  const active = { id: 1, name: 'Watch', status: 'active' }
  const paused = { id: 2, name: 'Report', status: 'paused', trigger_type: 'manual' }
  const routines = {
    ...getDashboardSection(null, 'routines'),
    available: [active],
    pinned: [paused],
  }
  expect(getRoutineOptions(routines, [1, 2, 3]).map(({ status }) => status)).toEqual([
    'active',
    'paused',
    'unavailable',
  ])
  const unpinned = { ...routines, pinned: [] }
  expect(getRoutineOptions(unpinned, [1], [active, paused])).toEqual([active, paused])
})

const source = { key: '1', calendar_name: 'maya@a.example', account_label: 'Work — maya@a.example' }

test.each([
  [{ ...source, provider_label: 'Gmail' }, 'Work'],
  [{ ...source, account_label: 'maya@a.example', provider_label: 'Gmail' }, 'Gmail'],
  [{ ...source, account_label: '', provider_label: '' }, 'Calendar'],
  [null, ''],
])('the calendar %j is called "%s" on narrow screens', (it, name) => {
  expect(getCalendarName(it)).toBe(name)
})

test('the calendar row shows the next reminder if there are no events', () => {
  const reminder = { id: 1, message: 'Call Dana', display_time: 'today' }
  const emptyCalendar = { source: null, sources: [], events: [], reminders: [], isNarrow: false }
  expect(getCalendarRowText({ ...emptyCalendar, reminders: [reminder] })).toBe(
    'Next reminder: Call Dana · today',
  )
  expect(getCalendarRowText(emptyCalendar)).toMatch(/^No calendar connected · nothing/)
})

test.each([
  ['https://mail.google.com/mail/u/0/#inbox/1', true],
  ['https://outlook.live.com/mail', true],
  ['http://mail.google.com/', false],
  ['https://mail.google.com:8443/', false],
  ['https://maya@mail.google.com/', false],
  ['https://mail.google.com.evil.example/', false],
  ['javascript:alert(1)', false],
  ['', false],
])('the dashboard links to the webmail address "%s": %s', (address, isKnown) => {
  expect(getUrlIfKnownWebmail(address) !== undefined).toBe(isKnown)
})

const connection = { uuid: 'a', label: 'Office', email_address: 'office@a.example' }
const createInboxRun = (summary: object, more: object = {}) =>
  readEmailCheckRun({ uuid: 'r', connection_uuid: 'a', summary, ...more })!
const run = createInboxRun({ fetched: 4, unread: 1200 })
const account = { uuid: 'a', watch_count: 1, state: 'stale' }
const createItem = (id: number) => ({ id, from: 'Dana', subject: `Roof ${id}` })

test.each([
  [
    { connections: [], runs: [] },
    { items: [], accounts: [] },
    'Connect email to check your inbox.',
  ],
  [{ connections: [connection], runs: [] }, { items: [], accounts: [] }, 'Not checked yet.'],
  [
    { connections: [connection], runs: [run] },
    { items: [], accounts: [account] },
    'Inbox monitoring needs attention.',
  ],
  [{ connections: [], runs: [] }, { items: [createItem(1)], accounts: [account] }, 'Dana: Roof 1'],
  [{ connections: [], runs: [run] }, undefined, 'Loading recent priority activity…'],
])(
  'the email section %j with the activity %j is summarized as "%s"',
  (section, activity, summary) => {
    const loadedActivity = activity && readActivity(activity)
    expect(getEmailModuleContent({ ...section, error: '' }, loadedActivity, null).summary).toBe(
      summary,
    )
  },
)

test('IDs of presets, emails and leads on the dashboard aren’t converted between strings and numbers', () => {
  const presets = { custom_presets: [{ id: '7', name: 'Mine' }], active_preset_id: 7 }
  expect(
    findActiveDashboardPreset(getDashboardSection({ preferences: presets }, 'preferences'))?.id,
  ).toBe('7')
  expect(readActivity({ items: [{ id: '18' }, { id: 18 }] }).items).toMatchObject([
    { id: '18' },
    { id: 18 },
  ])
})

test('the email module first shows three messages, and hides the checks of removed inboxes', () => {
  const section = { connections: [], runs: [run], error: '' }
  const activity = readActivity({
    items: [{ ...createItem(9), reviewed: true }, ...[1, 2, 3, 4].map(createItem)],
    accounts: [account, { ...account, uuid: 'b' }],
  })
  const description = getEmailModuleContent(section, activity, null)
  expect(description.shownItems.map(({ id }) => id)).toEqual([1, 2, 3])
  expect(description).toMatchObject({
    badge: '',
    problem: '2 inboxes need a monitoring check',
    runs: [],
  })
  expect(
    formatInboxRunCounts(createInboxRun({ fetched: 2, matched_unread: 0 }, { is_search: true })),
  ).toBe('2 found · 0 unread in results')
})

const link = {
  provider: 'hubspot',
  connection_key: 'company',
  resource_type: 'contact',
  remote_id: 7,
  available: true,
}

const readLead = (lead: object) =>
  getDashboardSection({ lead_tracker: { recent: [{ id: 1, ...lead }] } }, 'lead_tracker').recent[0]!

test('a lead on the dashboard shows where it came from, and questions can only be asked about connected CRM records', () => {
  const lead = readLead({ title: 'crm lead', company: 'Individual', source: 'trade_show' })
  expect([getLeadSourceLabel(lead), getCompanyUnlessSameAsName(lead)]).toEqual(['trade show', ''])
  const site = { provider: 'quorvin_site', source_site: 'a.example' }
  expect(getLeadSourceLabel(readLead({ source: 'quorvin_site', sources: [site] }))).toBe(
    'Website form · a.example',
  )
  const zoho = { ...link, provider: 'zoho', available: false }
  expect(
    getCrmRecordsAndEmptyText(readLead({ sources: [link, zoho] })).usableRecords,
  ).toMatchObject([link])
  expect(getCrmRecordsAndEmptyText(readLead({ sources: [zoho] })).emptyText).toBe(
    'CRM connection unavailable',
  )
  expect(
    buildCrmQuestionPrompt(lead, readLead({ sources: [link] }).sources[0]!, ' When? '),
  ).toContain(
    '{"provider":"hubspot","connection_key":"company","resource_type":"contact","remote_id":7}. Use only that linked CRM connection to answer: When?\nRead',
  )
})

test('in the dashboard’s sales module, the last six months can start in the previous year, and sales without a target have no progress', () => {
  expect(lastSixMonths('2025-02')).toEqual([
    '2024-09',
    '2024-10',
    '2024-11',
    '2024-12',
    '2025-01',
    '2025-02',
  ])
  expect(targetProgress(1500, 1000)).toEqual({ percent: 150, width: 100 })
  expect([targetProgress(5, 0), targetProgress(5, null)]).toEqual([null, null])
})

test.each([
  [
    { sources: [{ key: 'a', label: 'A' }], source_label: 'Project' },
    'Saved project unavailable; choose another',
  ],
  [{ items: [{ id: 1, title: 'Roof', assignee: 'Tom' }] }, 'Roof · Tom'],
  [{ items: [] }, 'No recent source activity'],
  [undefined, 'Current view unavailable'],
])(
  'with the response %j, the dashboard row of a work tool such as Jira shows "%s"',
  (view, text) => {
    expect(getWorkToolRowTextAndUrl(view && readWorkToolView(view), 'Jira', false).text).toBe(text)
  },
)

const NOW = new Date('2026-12-22T12:00:00Z')

test.each([
  [{ eta: { minimum_minutes: 7, maximum_minutes: 7 } }, 'running · Current pass: about 7 min'],
  [{ eta: { minimum_minutes: 3, maximum_minutes: 5 } }, 'running · Current pass: 3–5 min'],
  [{ eta: { minimum_minutes: 0, maximum_minutes: 5 } }, 'running · Estimating current pass'],
  [{ status: 'cancelling' }, 'stop requested · Finishing current step'],
  [
    { cancel_requested: true, cancellation_phase: 'preparing_summary' },
    'stopped · Preparing partial summary',
  ],
])('the title of the research job %j is "Deep Research %s"', (job, title) => {
  expect(
    describeResearchJob(readResearchJob({ operation_uuid: 'a', ...job })!, false, NOW).title,
  ).toBe(`Deep Research ${title}`)
})
