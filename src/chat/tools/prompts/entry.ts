import type { ReadyPrompt } from '../../../kit/panels/index.ts'
import type { Role } from '../../../lib/session.ts'

/** A ready-made message to the assistant. */
export interface PromptCatalogEntry extends ReadyPrompt, PromptRules {
  id: string
  group: string
  label: string
  description: string
  /** Abilities that the service needs to run the prompt. One of them is enough. */
  runtimeIntents?: readonly string[]
  /** Services whose panels display the prompt as an example. */
  integrationKeys?: readonly string[]
}

/** Rules for who can see an entry of the prompt library. Without any rules, everyone can. */
export interface PromptRules {
  roles?: readonly PromptRole[]
  /**
   * Roles that can't see the entry. Unlike in `roles`, "super_admin" and "individual_pro" don't
   * count as "admin" here.
   */
  excludedRoles?: readonly Role[]
  requiresAnyIntegration?: readonly string[]
  requiresAllIntegrations?: readonly string[]
  /** Clients only see the entry if this feature is enabled for them. */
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
