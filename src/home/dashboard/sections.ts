/**
 * The dashboard's sections to reload when a resource has changed. The keys are the names that
 * `emitResourceChanged` is called with.
 */
const SECTIONS_BY_RESOURCE: Readonly<Record<string, readonly string[]>> = {
  dailyTasks: ['tasks', 'task_summary'],
  files: ['files', 'recent_activity', 'recent_updates', 'document_intelligence'],
  leads: ['lead_tracker', 'sales_performance'],
  serviceRequests: ['service_requests', 'lead_tracker', 'sales'],
  contacts: ['contacts_crm', 'sales'],
  campaigns: ['marketing'],
  newsletters: ['marketing'],
  routines: ['routines', 'recent_updates'],
  financeDesk: ['finance'],
  commerceDesk: ['commerce'],
  websiteManager: ['website_posts'],
  projects: ['executive_operations'],
  integrations: ['integration_widgets', 'contacts_crm', 'preferences', 'calendar', 'email'],
}

/** Alternative names of resources, with the name that `SECTIONS_BY_RESOURCE` uses. */
const RESOURCE_ALIASES: Readonly<Record<string, string>> = {
  daily_tasks: 'dailyTasks',
  leadTracker: 'leads',
  lead_tracker: 'leads',
  service_requests: 'serviceRequests',
  expenseTracker: 'financeDesk',
  budget: 'financeDesk',
  purchasing: 'commerceDesk',
  supplies: 'commerceDesk',
  websites: 'websiteManager',
}

/**
 * The dashboard's sections that a module shows, for modules that don't have the same name as their
 * section.
 */
const SECTIONS_BY_MODULE: Readonly<Record<string, readonly string[]>> = {
  daily_tasks: ['tasks', 'task_summary'],
  blog: ['blog_posts'],
  jira: ['integration_widgets'],
  jobnimbus: ['integration_widgets'],
  slack: ['integration_widgets'],
  github: ['integration_widgets'],
  mailchimp: ['integration_widgets'],
  quick_actions: ['capabilities'],
}

/** Returns the sections to reload when the user refreshes a module. */
export const getSectionsOfModule = (module: string): readonly string[] =>
  SECTIONS_BY_MODULE[module] ?? [module]

/** Returns the sections to reload when these resources have changed. */
export const getDashboardSectionsForResources = (resourceNames: readonly string[]): string[] => [
  ...new Set(
    resourceNames.flatMap(
      (name) => SECTIONS_BY_RESOURCE[RESOURCE_ALIASES[name] ?? name] ?? getSectionsOfModule(name),
    ),
  ),
]
