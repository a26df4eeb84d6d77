import { path } from '../../../lib/urls.ts'
import { parseJsonObjectOrEmpty, type Company } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'

/** Options for each setting of a company's assistant. The first one is the default. */
export const AGENT_CHOICES = {
  verbal_quoting: [
    { value: 'enabled', label: 'Enabled — follow per-product permissions' },
    { value: 'ranges_only', label: 'Ranges only — never exact prices' },
    { value: 'disabled', label: 'Disabled — always defer to team' },
  ],
  estimate_generation: [
    { value: 'disabled', label: 'Disabled — team builds estimates' },
    { value: 'enabled_approval', label: 'With approval — AI builds, team reviews' },
    { value: 'enabled_auto', label: 'Auto — AI builds and presents' },
  ],
  default_quoting_permission: [
    { value: 'reference_only', label: 'Reference Only' },
    { value: 'range_only', label: 'Range Only' },
    { value: 'quote_directly', label: 'Quote Directly' },
  ],
  phone_job_updates: [
    { value: 'callback_only', label: 'Verify Job; offer callback' },
    { value: 'status_only', label: 'Share recorded Job status' },
  ],
  share_team_contacts: [
    { value: 'names_only', label: 'Names & roles only' },
    { value: 'full', label: 'Full details' },
    { value: 'none', label: 'Anonymous' },
  ],
  off_topic_handling: [
    { value: 'redirect', label: 'Redirect politely' },
    { value: 'answer_briefly', label: 'Answer briefly, then redirect' },
    { value: 'hard_boundary', label: 'Hard boundary' },
  ],
  complaint_handling: [
    { value: 'empathize_sr', label: 'Empathize & capture — priority SR' },
    { value: 'escalate_immediately', label: 'Escalate immediately — urgent SR' },
  ],
  after_hours_mode: [
    { value: 'limited', label: 'Answer questions & take messages' },
    { value: 'full_service', label: 'Continue normal service' },
    { value: 'capture_only', label: 'Take messages only' },
  ],
} as const

export type AgentSetting = keyof typeof AGENT_CHOICES
export type AgentSettings = Record<AgentSetting, string>

export function readAgentSettings(company: Company): AgentSettings {
  const { default_quoting_permission } = company
  const stored = {
    ...parseJsonObjectOrEmpty(company.ai_agent_settings),
    default_quoting_permission,
  }
  const settings = Object.entries(AGENT_CHOICES).map(([name, [defaultOption]]) => {
    const value = stored[name as keyof typeof stored]
    return [name, typeof value === 'string' && value ? value : defaultOption.value]
  })
  return Object.fromEntries(settings) as AgentSettings
}

/** Converts the settings to fields of the loaded company, which are updated during a save. */
export const serializeAgentSettings = (values: AgentSettings): Partial<Company> => {
  const { default_quoting_permission, ...settings } = values
  return { default_quoting_permission, ai_agent_settings: JSON.stringify(settings) }
}

export const saveAgentSettings = (companyId: number, values: AgentSettings) => {
  const { default_quoting_permission, ...settings } = values
  return requestCompanies(path`/api/companies/${companyId}/agent-settings`, {
    method: 'POST',
    json: { settings, default_quoting_permission },
  })
}

export const describeAfterHoursMode = (mode: string): string => {
  if (mode === 'full_service') return 'Uses your normal agent permissions outside business hours.'
  if (mode === 'capture_only')
    return 'Collects the caller’s name, number and reason for calling for your team to follow up.'
  return 'Answers general company questions and records requests that need your team.'
}
