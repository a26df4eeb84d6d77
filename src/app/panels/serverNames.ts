import { WORKSPACE_PANELS } from '../../lib/panels.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { ALL_PROJECTS, ALL_WEBSITES, MY_COMPANY, type Place } from './places.ts'
import { readRunId } from './readRunId.ts'

type NamedPlace = Place | ((event: UiEvent) => Place)

/** How the assistant calls the panels and dialogs that it opens. */
export const SERVER_NAMES: Readonly<Record<string, NamedPlace>> = {
  ...Object.fromEntries(WORKSPACE_PANELS.map((panel) => [panel, { panel }])),
  calendar: { panel: 'calendar' },
  email_inbox: ({ run_uuid: run }) => ({
    panel: 'email_inbox',
    on: { runUuid: readRunId(run) },
  }),
  profile: ({ tab }) => ({
    panel: 'profile',
    on: { initialTab: typeof tab === 'string' && tab ? tab : 'profile' },
  }),
  files: { panel: 'files' },
  daily_tasks: { panel: 'daily_tasks' },
  plans: { panel: 'plans' },
  goals: { panel: 'goals' },
  reminders: { panel: 'reminders' },
  contacts: { panel: 'contacts' },
  help: { panel: 'help' },
  integrations: { panel: 'integrations' },
  companies: { panel: 'companies' },
  projects: ALL_PROJECTS,
  service_requests: { panel: 'service_requests' },
  document_review_library: { panel: 'document_review_library' },
  meeting_notes: { panel: 'meeting_notes' },
  time_tracking: { panel: 'time_tracking' },
  market_intelligence: { panel: 'market_intelligence' },
  lead_tracker: { panel: 'lead_tracker' },
  creatives: { panel: 'creatives' },
  campaigns: { panel: 'campaigns' },
  newsletters: { panel: 'newsletters' },
  website_manager: ALL_WEBSITES,
  website_chats: { panel: 'website_conversations' },
  expenses: { panel: 'budget' },
  finance_desk: { panel: 'finance' },
  commerce_desk: { panel: 'commerce' },
  purchasing: { panel: 'supplies' },
  routines: { panel: 'routines' },
  workflows: { panel: 'workflows' },
  user_manager: { panel: 'users' },
  usage_analytics: { panel: 'usage' },
  bug_reports: { panel: 'bug_reports' },
  customize_tools: { panel: 'tool_menu' },
  memory_manager: { panel: 'memory' },
  video_tutorials: { panel: 'tutorials' },
  faq: { panel: 'faq' },
  privacy: { panel: 'privacy' },
  my_company: MY_COMPANY,
  system_settings: { panel: 'account_settings' },
  report_bug: ({ description }) => ({
    name: 'bug_report',
    description: typeof description === 'string' ? description : '',
  }),
  tour: { name: 'setup_wizard' },
  logout: { name: 'logout' },
}
