export interface MenuSample {
  groups: { key: string; label: string; description: string; tools: ToolSample[] }[]
  /** Names of the tools that users can't hide from the menu (`fixed`), and a note about them. */
  fixed: string[]
  notice: string
}

interface ToolSample {
  key: string
  label: string
  description: string
  locked?: boolean
  /** Whether the menu shows the tool by default. */
  isOn?: boolean
}

const createTool = (
  key: string,
  label: string,
  description: string,
  extraFields: Partial<ToolSample> = {},
) => ({
  ...{ key, label, description },
  ...extraFields,
})

/** The tools that the account's menu can show, by group. */
export const TOOLS: MenuSample = {
  fixed: ['My Profile', 'Files', 'Contacts'],
  notice: 'Everything else that you do here refers to them.',
  groups: [
    {
      key: 'management',
      label: 'Client & project work',
      description: 'What customers ask for, and the jobs that come of it.',
      tools: [
        createTool('service_requests', 'Service Requests', 'What customers have asked for.', {
          locked: true,
        }),
        createTool('document_review_library', 'Document Review', 'Contracts and plans, checked.'),
        createTool('meeting_notes', 'Meeting Notes', 'Recordings, and what was agreed.'),
        createTool('time_tracking', 'Time Tracking', 'Who worked how long on what.'),
        createTool('client_companies', 'Client Companies', 'The companies that you work for.'),
        createTool(
          'project_manager',
          'Project Manager',
          'Jobs with their notes, files and people.',
        ),
      ],
    },
    {
      key: 'sales',
      label: 'Sales & marketing',
      description: 'New customers, and what they get to see.',
      tools: [
        createTool(
          'market_intelligence',
          'Market Intelligence',
          'Businesses and streets around you.',
        ),
        createTool('lead_tracker', 'Lead Tracker', 'Who may become a customer.'),
        createTool('creatives', 'Creatives', 'Pictures, flyers and videos.'),
        createTool('campaigns', 'Campaigns', 'Ads with their goals and costs.'),
        createTool('newsletters', 'Newsletters', 'Letters to all of your readers.'),
        createTool('website_manager', 'Website Manager', 'Your pages and what is written there.'),
        createTool('website_chats', 'Website Chats', 'What visitors have asked.'),
      ],
    },
    {
      key: 'finance',
      label: 'Finance & commerce',
      description: 'What comes in and what goes out.',
      tools: [
        createTool('expense_tracker', 'Expense Tracker', 'Receipts and statements.'),
        createTool('finance_desk', 'Finance Desk', 'Invoices and payments.'),
        createTool('commerce_desk', 'Commerce Desk', 'Orders of your shops.'),
        createTool('purchasing', 'Purchasing', 'What has to be bought.'),
      ],
    },
    {
      key: 'automation',
      label: 'Automation',
      description: 'What happens by itself.',
      tools: [
        createTool('routines', 'Routines', 'Work that is done again and again.'),
        createTool('workflows', 'Workflows', 'What follows on an inquiry or a form.'),
      ],
    },
  ],
}

const createWorkspaceTool = (provider: string, label: string, isOn = false) =>
  createTool(`${provider}_workspace`, label, `What you have in ${label}.`, { isOn })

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
        createTool('email_inbox', 'Email Inbox', 'Your letters, sorted.'),
        createTool('calendar', 'Calendar', 'Visits and meetings.'),
        createTool('reminders', 'Reminders', 'What mustn’t be forgotten.'),
        createTool('daily_tasks', 'Daily Tasks', 'What is to be done today.'),
        createTool('goals', 'Goals', 'What you want to reach.'),
        createTool('plans', 'Planning', 'Larger things, step by step.'),
        createTool('my_company', 'My Company', 'What Quorvin knows of your company.'),
      ],
    },
    {
      key: 'integrations',
      label: 'Integrations',
      description: 'Records that you keep elsewhere.',
      tools: [
        createWorkspaceTool('asana', 'Asana'),
        createWorkspaceTool('clio', 'Clio'),
        createWorkspaceTool('confluence', 'Confluence'),
        createWorkspaceTool('dropbox', 'Dropbox'),
        createWorkspaceTool('github', 'GitHub'),
        createWorkspaceTool('google_drive', 'Google Drive', true),
        createWorkspaceTool('hubspot', 'HubSpot'),
        createWorkspaceTool('jira', 'Jira'),
        createWorkspaceTool('jobber', 'Jobber'),
        createWorkspaceTool('jobnimbus', 'JobNimbus', true),
        createWorkspaceTool('monday', 'Monday'),
        createWorkspaceTool('onedrive', 'OneDrive', true),
        createWorkspaceTool('opendental', 'Open Dental'),
        createWorkspaceTool('procore', 'Procore'),
        createWorkspaceTool('slack', 'Slack', true),
        createWorkspaceTool('teams', 'Teams'),
        createWorkspaceTool('trello', 'Trello', true),
        createWorkspaceTool('zoho', 'Zoho CRM'),
        createWorkspaceTool('zoho_people', 'Zoho People', true),
      ],
    },
  ],
}
