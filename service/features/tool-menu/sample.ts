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

const createSampleTool = (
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
        createSampleTool('service_requests', 'Service Requests', 'What customers have asked for.', {
          locked: true,
        }),
        createSampleTool(
          'document_review_library',
          'Document Review',
          'Contracts and plans, checked.',
        ),
        createSampleTool('meeting_notes', 'Meeting Notes', 'Recordings, and what was agreed.'),
        createSampleTool('time_tracking', 'Time Tracking', 'Who worked how long on what.'),
        createSampleTool(
          'client_companies',
          'Client Companies',
          'The companies that you work for.',
        ),
        createSampleTool(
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
        createSampleTool(
          'market_intelligence',
          'Market Intelligence',
          'Businesses and streets around you.',
        ),
        createSampleTool('lead_tracker', 'Lead Tracker', 'Who may become a customer.'),
        createSampleTool('creatives', 'Creatives', 'Pictures, flyers and videos.'),
        createSampleTool('campaigns', 'Campaigns', 'Ads with their goals and costs.'),
        createSampleTool('newsletters', 'Newsletters', 'Letters to all of your readers.'),
        createSampleTool(
          'website_manager',
          'Website Manager',
          'Your pages and what is written there.',
        ),
        createSampleTool('website_chats', 'Website Chats', 'What visitors have asked.'),
      ],
    },
    {
      key: 'finance',
      label: 'Finance & commerce',
      description: 'What comes in and what goes out.',
      tools: [
        createSampleTool('expense_tracker', 'Expense Tracker', 'Receipts and statements.'),
        createSampleTool('finance_desk', 'Finance Desk', 'Invoices and payments.'),
        createSampleTool('commerce_desk', 'Commerce Desk', 'Orders of your shops.'),
        createSampleTool('purchasing', 'Purchasing', 'What has to be bought.'),
      ],
    },
    {
      key: 'automation',
      label: 'Automation',
      description: 'What happens by itself.',
      tools: [
        createSampleTool('routines', 'Routines', 'Work that is done again and again.'),
        createSampleTool('workflows', 'Workflows', 'What follows on an inquiry or a form.'),
      ],
    },
  ],
}

const createSampleWorkspaceTool = (provider: string, label: string, isOn = false) =>
  createSampleTool(`${provider}_workspace`, label, `What you have in ${label}.`, { isOn })

/**
 * The tools in each user's workspace. Tools for external services are hidden by default, except for
 * the services that the company uses.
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
        createSampleTool('email_inbox', 'Email Inbox', 'Your letters, sorted.'),
        createSampleTool('calendar', 'Calendar', 'Visits and meetings.'),
        createSampleTool('reminders', 'Reminders', 'What mustn’t be forgotten.'),
        createSampleTool('daily_tasks', 'Daily Tasks', 'What is to be done today.'),
        createSampleTool('goals', 'Goals', 'What you want to reach.'),
        createSampleTool('plans', 'Planning', 'Larger things, step by step.'),
        createSampleTool('my_company', 'My Company', 'What Quorvin knows of your company.'),
      ],
    },
    {
      key: 'integrations',
      label: 'Integrations',
      description: 'Records that you keep elsewhere.',
      tools: [
        createSampleWorkspaceTool('asana', 'Asana'),
        createSampleWorkspaceTool('clio', 'Clio'),
        createSampleWorkspaceTool('confluence', 'Confluence'),
        createSampleWorkspaceTool('dropbox', 'Dropbox'),
        createSampleWorkspaceTool('github', 'GitHub'),
        createSampleWorkspaceTool('google_drive', 'Google Drive', true),
        createSampleWorkspaceTool('hubspot', 'HubSpot'),
        createSampleWorkspaceTool('jira', 'Jira'),
        createSampleWorkspaceTool('jobber', 'Jobber'),
        createSampleWorkspaceTool('jobnimbus', 'JobNimbus', true),
        createSampleWorkspaceTool('monday', 'Monday'),
        createSampleWorkspaceTool('onedrive', 'OneDrive', true),
        createSampleWorkspaceTool('opendental', 'Open Dental'),
        createSampleWorkspaceTool('procore', 'Procore'),
        createSampleWorkspaceTool('slack', 'Slack', true),
        createSampleWorkspaceTool('teams', 'Teams'),
        createSampleWorkspaceTool('trello', 'Trello', true),
        createSampleWorkspaceTool('zoho', 'Zoho CRM'),
        createSampleWorkspaceTool('zoho_people', 'Zoho People', true),
      ],
    },
  ],
}
