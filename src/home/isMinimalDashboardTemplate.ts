/** Returns whether a template has no modules on the start page. */
export const isMinimalDashboardTemplate = (
  template: string | null | undefined,
): template is 'none' | 'quick_actions' => template === 'none' || template === 'quick_actions'
