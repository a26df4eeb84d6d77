/** Whether a template leaves the start page without modules. */
export const isMinimalDashboardTemplate = (template: string | null | undefined): boolean =>
  template === 'none' || template === 'quick_actions'
