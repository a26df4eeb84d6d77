/** Gives panels `integrationPrompts`, whose texts come only when they are needed. */
export const loadIntegrationPrompts = async () =>
  (await import('./integrationPrompts.ts')).integrationPrompts
