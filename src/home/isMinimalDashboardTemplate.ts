/** Returns whether a dashboard template leaves the start page without modules. */
export const isMinimalDashboardTemplate = (
  template: string | null | undefined,
): template is 'none' | 'quick_actions' => template === 'none' || template === 'quick_actions'
