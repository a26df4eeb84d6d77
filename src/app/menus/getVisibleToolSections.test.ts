import { expect, test } from 'vitest'
import { readToolMenu } from '../../lib/toolMenu.ts'
import { createAccountStore, type AccountState } from '../state/account.ts'
import { getVisibleToolSections } from './getVisibleToolSections.ts'

const SERVICES =
  'Asana, Clio, Confluence, Dropbox, GitHub, Google Drive, HubSpot, Jira, Jobber, JobNimbus, Monday, OneDrive, Open Dental, Procore, Slack, Teams, Trello, Zoho CRM, Zoho People'
const HELP = 'HELP TOOLS: Video Tutorials, FAQs, Take the Tour, Help Guide, Privacy Policy'

/** Returns each section as one string: "MY WORKSPACE: My Profile, Files". */
function getMenuSections(facts: Partial<AccountState>, runningTasks = 0): string[] {
  const account = createAccountStore({})
  account.setState(facts)
  return getVisibleToolSections(account.getState(), runningTasks).map(({ title, entries }) =>
    `${title}: ${entries.map(({ label }) => label).join(', ')}`.trim(),
  )
}

const createToolMenu = (...tools: string[]) =>
  readToolMenu({ effective: Object.fromEntries(tools.map((tool) => [tool, true])) })
const workspace =
  'My Profile, Reminders, Files, Daily Tasks, Goals, Planning, Contacts, Report a Bug'
const teamWorkspace = workspace.replace('Contacts,', 'Contacts, My Company,')

test.each<[string, Partial<AccountState>, string[]]>([
  [
    'a client without any optional tools',
    { role: 'client', toolMenu: createToolMenu() },
    [`MY WORKSPACE: ${workspace}`, HELP],
  ],
  [
    'a client with leads and the finance desk',
    {
      role: 'client',
      toolMenu: createToolMenu('lead_tracker', 'finance_desk', 'routines', 'expense_tracker'),
      financePanelEnabled: true,
    },
    [
      `MY WORKSPACE: ${workspace}`,
      'SALES & MARKETING: Lead Tracker',
      'FINANCE & COMMERCE: Finance Desk',
      HELP,
    ],
  ],
  [
    'a super admin, who isn’t part of the team',
    {
      role: 'super_admin',
      toolMenu: createToolMenu('routines', 'workflows', 'campaigns', 'meeting_notes'),
    },
    [
      `MY WORKSPACE: ${workspace}`,
      'INTEGRATIONS: Integration Setup',
      'AUTOMATION: Routines',
      'SETTINGS & ACCOUNT:',
      HELP,
    ],
  ],
  [
    'a team member with one tool for client work and none for sales',
    { role: 'staff', toolMenu: createToolMenu('document_review_library', 'creatives') },
    [
      `MY WORKSPACE: ${teamWorkspace}`,
      'INTEGRATIONS: Integration Setup',
      'CLIENT & PROJECT WORK: Document Review',
      'SETTINGS & ACCOUNT:',
      HELP,
    ],
  ],
  [
    'an owner with all tools',
    {
      role: 'admin',
      isOwner: true,
      canAccessMemory: true,
      financePanelEnabled: true,
      creativesAvailable: true,
      workspaceMenu: readToolMenu({
        can_manage: true,
        effective: Object.fromEntries(
          SERVICES.split(', ')
            .map((name) => name.replace(' CRM', '').replace(' Dental', 'dental'))
            .map((name) => [`${name.toLowerCase().replaceAll(' ', '_')}_workspace`, true]),
        ),
      }),
    },
    [
      `MY WORKSPACE: ${teamWorkspace}`,
      `INTEGRATIONS: Integration Setup, ${SERVICES}`,
      'CLIENT & PROJECT WORK: Service Requests, Document Review, Meeting Notes, Time Tracking, Client Companies, Project Manager',
      'SALES & MARKETING: Market Intelligence, Lead Tracker, Creatives, Campaigns, Newsletters, Website Manager, Website Chats',
      'FINANCE & COMMERCE: Expense Tracker, Finance Desk, Commerce Desk, Purchasing',
      'AUTOMATION: Routines, Workflows',
      'TEAM ADMINISTRATION: Usage & Analytics, User Manager, Bug Reports',
      'SETTINGS & ACCOUNT: Customize Tools, Memory Manager, System Settings',
      HELP,
    ],
  ],
])('tools menu: %s', (_who, facts, sections) => {
  expect(getMenuSections(facts)).toEqual(sections)
})

test('the tools menu shows tools that the user has turned on, and hides those that are turned off', () => {
  const effective = { email_inbox: true, calendar: true, reminders: false, slack_workspace: true }
  const [first, second] = getMenuSections({
    role: 'staff',
    workspaceMenu: readToolMenu({ effective }),
  })
  expect(first).toContain('My Profile, Email Inbox, Calendar, Files')
  expect(second).toBe('INTEGRATIONS: Integration Setup, Slack')
})

test('the tools menu keeps an empty Automation section while background tasks are running', () => {
  expect(getMenuSections({ role: 'client', toolMenu: createToolMenu() }, 2)).toContain(
    'AUTOMATION:',
  )
})
