/** Gives panels access to `integrationPrompts`. The texts are only loaded when they are needed. */
export const loadIntegrationPrompts = async () =>
  (await import('./integrationPrompts.ts')).integrationPrompts
