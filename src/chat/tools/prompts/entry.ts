import type { ReadyPrompt } from '../../../kit/panels/index.ts'
import type { Role } from '../../../lib/session.ts'

/** A ready-made message to the assistant. */
export interface PromptCatalogEntry extends ReadyPrompt, PromptRules {
  id: string
  group: string
  label: string
  description: string
  /** What the service must be able to do for it: one of these is enough. */
  runtimeIntents?: readonly string[]
  /** The services whose own panel offers it as an example. */
  integrationKeys?: readonly string[]
}

/** Who gets to see an entry; all do where it says nothing. */
export interface PromptRules {
  roles?: readonly PromptRole[]
  /** Compared with the user's role itself, before it is simplified. */
  excludedRoles?: readonly Role[]
  requiresAnyIntegration?: readonly string[]
  requiresAllIntegrations?: readonly string[]
  /** Clients need this to be switched on for them. */
  requiresClientToggle?: string
}

type PromptRole = 'admin' | 'staff' | 'client'

export function isPromptAllowedForRole(
  { excludedRoles, roles }: PromptRules,
  role: string,
): boolean {
  if (excludedRoles?.some((excluded) => excluded === role)) return false
  return roles?.includes(normalizePromptRole(role)) ?? true
}

function normalizePromptRole(role: string): PromptRole {
  if (['super_admin', 'admin', 'individual_pro'].includes(role)) return 'admin'
  return role === 'staff' ? 'staff' : 'client'
}
