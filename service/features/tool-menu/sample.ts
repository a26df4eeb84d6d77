/**
 * Defines the two menus that `toolMenu.ts` serves, `TOOLS` and `WORKSPACE`, as plain data in one
 * shape. Each menu is a list of groups, and two small builders create the tools in them.
 * `toolMenu.ts` flattens the groups to look up tools by key, derives the default visibility from
 * `isOn`, and lays a user's stored choices over it. Keys therefore tie this data to saved choices:
 * a renamed key loses them. Within a menu each key must be unique, because lookups find the first
 * match while the defaults keep the last one.
 */
export interface MenuSample {
  /**
   * Groups and their tools are sent in this order. Saved choices refer to the keys of tools, so a
   * tool can move to another group of the same menu without losing them.
   */
  groups: { key: string; label: string; description: string; tools: ToolSample[] }[]
  /** Names of the tools that users can't hide from the menu (`fixed`), and a note about them. */
  fixed: string[]
  notice: string
}

interface ToolSample {
  /**
   * Some keys have rules in `toolMenu.ts`: showing `project_manager` also turns on
   * `client_companies`. In the workspace menu, `email_inbox`, `calendar` and keys that end in
   * `_workspace` are left out of the response when hidden, while other hidden tools are sent as
   * `false`.
   */
  key: string
  /**
   * Also appears in the error for a locked tool, as in “Service Requests always stays in the
   * menu.”
   */
  label: string
  description: string
  /**
   * A save that would change the current visibility of a locked tool is refused with status 422,
   * but sending its current value is accepted. A missing value counts as false.
   */
  locked?: boolean
  /** Whether the menu shows the tool by default. */
  isOn?: boolean
}

/**
 * The extra fields are spread last, so they win over the first three. Without them, `isOn` and
 * `locked` stay absent, and `toolMenu.ts` treats the tool as shown and not locked.
 */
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
  notice: 'You’ll need these for everything else, so they can’t be hidden.',
  groups: [
    {
      key: 'management',
      label: 'Client & project work',
      description: 'Customer requests and the jobs they lead to.',
      tools: [
        createSampleTool(
          'service_requests',
          'Service Requests',
          'Calls and messages from customers.',
          {
            locked: true,
          },
        ),
        createSampleTool(
          'document_review_library',
          'Document Review',
          'Reviews of contracts and plans.',
        ),
        createSampleTool('meeting_notes', 'Meeting Notes', 'Recordings, notes, and next steps.'),
        createSampleTool('time_tracking', 'Time Tracking', 'Hours by person and project.'),
        createSampleTool('client_companies', 'Client Companies', 'The companies you work for.'),
        createSampleTool(
          'project_manager',
          'Project Manager',
          'Jobs with their notes, files, and people.',
        ),
      ],
    },
    {
      key: 'sales',
      label: 'Sales & marketing',
      description: 'Find customers and promote your business.',
      tools: [
        createSampleTool(
          'market_intelligence',
          'Market Intelligence',
          'Businesses and neighborhoods near you.',
        ),
        createSampleTool('lead_tracker', 'Lead Tracker', 'Potential customers and follow-ups.'),
        createSampleTool('creatives', 'Creatives', 'Images, flyers, and videos.'),
        createSampleTool('campaigns', 'Campaigns', 'Ads, goals, and costs.'),
        createSampleTool('newsletters', 'Newsletters', 'Email updates for your customers.'),
        createSampleTool('website_manager', 'Website Manager', 'Pages and posts on your websites.'),
        createSampleTool(
          'website_chats',
          'Website Chats',
          'Questions from your website’s visitors.',
        ),
      ],
    },
    {
      key: 'finance',
      label: 'Finance & commerce',
      description: 'Income, expenses, and purchases.',
      tools: [
        createSampleTool('expense_tracker', 'Expense Tracker', 'Receipts and statements.'),
        createSampleTool('finance_desk', 'Finance Desk', 'Invoices and payments.'),
        createSampleTool('commerce_desk', 'Commerce Desk', 'Orders from your online stores.'),
        createSampleTool('purchasing', 'Purchasing', 'Shopping lists and supplies.'),
      ],
    },
    {
      key: 'automation',
      label: 'Automation',
      description: 'Work that runs automatically.',
      tools: [
        createSampleTool('routines', 'Routines', 'Recurring tasks Quorvin does for you.'),
        createSampleTool('workflows', 'Workflows', 'Automatic responses to inquiries and forms.'),
      ],
    },
  ],
}

/**
 * `isOn` is set even when it's false, because an absent value would count as shown. For example,
 * `('google_drive', 'Google Drive', true)` gives the key `google_drive_workspace` and a tool that
 * is shown by default. `toolMenu.ts` matches the `_workspace` suffix, so the key must keep it.
 */
const createSampleWorkspaceTool = (provider: string, label: string, isOn = false) =>
  createSampleTool(`${provider}_workspace`, label, `Your records from ${label}.`, { isOn })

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
      description: 'The tools you use every day.',
      tools: [
        createSampleTool('email_inbox', 'Email Inbox', 'Your email, sorted by priority.'),
        createSampleTool('calendar', 'Calendar', 'Visits and meetings.'),
        createSampleTool('reminders', 'Reminders', 'Things to remember.'),
        createSampleTool('daily_tasks', 'Daily Tasks', 'Your to-do list for today.'),
        createSampleTool('goals', 'Goals', 'Targets and your progress.'),
        createSampleTool('plans', 'Planning', 'Bigger projects, step by step.'),
        createSampleTool('my_company', 'My Company', 'What Quorvin knows about your company.'),
      ],
    },
    {
      key: 'integrations',
      label: 'Integrations',
      description: 'Records from other services.',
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
