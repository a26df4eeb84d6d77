export interface MenuSample {
  groups: { key: string; label: string; description: string; tools: ToolSample[] }[]
  /** Names of the tools that are always visible, and a note about them. */
  fixed: string[]
  notice: string
}

interface ToolSample {
  key: string
  label: string
  description: string
  locked?: boolean
  /** Whether the tool is visible by default. */
  isOn?: boolean
}

const tool = (key: string, label: string, description: string, more: Partial<ToolSample> = {}) => ({
  ...{ key, label, description },
  ...more,
})

/** All tools of the account. */
export const TOOLS: MenuSample = {
  fixed: ['My Profile', 'Files', 'Contacts'],
  notice: 'Everything else that you do here refers to them.',
  groups: [
    {
      key: 'management',
      label: 'Client & project work',
      description: 'What customers ask for, and the jobs that come of it.',
      tools: [
        tool('service_requests', 'Service Requests', 'What customers have asked for.', {
          locked: true,
        }),
        tool('document_review_library', 'Document Review', 'Contracts and plans, checked.'),
        tool('meeting_notes', 'Meeting Notes', 'Recordings, and what was agreed.'),
        tool('time_tracking', 'Time Tracking', 'Who worked how long on what.'),
        tool('client_companies', 'Client Companies', 'The companies that you work for.'),
        tool('project_manager', 'Project Manager', 'Jobs with their notes, files and people.'),
      ],
    },
    {
      key: 'sales',
      label: 'Sales & marketing',
      description: 'New customers, and what they get to see.',
      tools: [
        tool('market_intelligence', 'Market Intelligence', 'Businesses and streets around you.'),
        tool('lead_tracker', 'Lead Tracker', 'Who may become a customer.'),
        tool('creatives', 'Creatives', 'Pictures, flyers and videos.'),
        tool('campaigns', 'Campaigns', 'Ads with their goals and costs.'),
        tool('newsletters', 'Newsletters', 'Letters to all of your readers.'),
        tool('website_manager', 'Website Manager', 'Your pages and what is written there.'),
        tool('website_chats', 'Website Chats', 'What visitors have asked.'),
      ],
    },
    {
      key: 'finance',
      label: 'Finance & commerce',
      description: 'What comes in and what goes out.',
      tools: [
        tool('expense_tracker', 'Expense Tracker', 'Receipts and statements.'),
        tool('finance_desk', 'Finance Desk', 'Invoices and payments.'),
        tool('commerce_desk', 'Commerce Desk', 'Orders of your shops.'),
        tool('purchasing', 'Purchasing', 'What has to be bought.'),
      ],
    },
    {
      key: 'automation',
      label: 'Automation',
      description: 'What happens by itself.',
      tools: [
        tool('routines', 'Routines', 'Work that is done again and again.'),
        tool('workflows', 'Workflows', 'What follows on an inquiry or a form.'),
      ],
    },
  ],
}

const service = (provider: string, label: string, isOn = false) =>
  tool(`${provider}_workspace`, label, `What you have in ${label}.`, { isOn })

/**
 * The tools in each user's workspace. Of the external services, those that the company uses are
 * visible by default.
 */
export const WORKSPACE: MenuSample = {
  fixed: [],
  notice: '',
  groups: [
    {
      key: 'workspace',
      label: 'My workspace',
      description: 'What you look at every day.',
      tools: [
        tool('email_inbox', 'Email Inbox', 'Your letters, sorted.'),
        tool('calendar', 'Calendar', 'Visits and meetings.'),
        tool('reminders', 'Reminders', 'What mustn’t be forgotten.'),
        tool('daily_tasks', 'Daily Tasks', 'What is to be done today.'),
        tool('goals', 'Goals', 'What you want to reach.'),
        tool('plans', 'Planning', 'Larger things, step by step.'),
        tool('my_company', 'My Company', 'What Quorvin knows of your company.'),
      ],
    },
    {
      key: 'integrations',
      label: 'Integrations',
      description: 'Records that you keep elsewhere.',
      tools: [
        service('asana', 'Asana'),
        service('clio', 'Clio'),
        service('confluence', 'Confluence'),
        service('dropbox', 'Dropbox'),
        service('github', 'GitHub'),
        service('google_drive', 'Google Drive', true),
        service('hubspot', 'HubSpot'),
        service('jira', 'Jira'),
        service('jobber', 'Jobber'),
        service('jobnimbus', 'JobNimbus', true),
        service('monday', 'Monday'),
        service('onedrive', 'OneDrive', true),
        service('opendental', 'Open Dental'),
        service('procore', 'Procore'),
        service('slack', 'Slack', true),
        service('teams', 'Teams'),
        service('trello', 'Trello', true),
        service('zoho', 'Zoho CRM'),
        service('zoho_people', 'Zoho People', true),
      ],
    },
  ],
}
