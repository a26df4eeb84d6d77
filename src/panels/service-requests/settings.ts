import { createClient } from '../../lib/http.ts'
import type { DayHours, Weekday } from '../../lib/time.ts'

/** How the company receives its requests. */
export interface ServiceRequestSettings {
  reception?: ReceptionSettings
  phone_agent?: PhoneAgentState
  availability_schedule?: Schedule
  calendar?: DestinationSetting
  ticketing?: DestinationSetting
  crm?: CrmSetting
  reception_alerts?: ReceptionAlert[]
}

export type Schedule = { readonly [Day in Weekday]?: Partial<DayHours> | undefined }

/** Reminds people of a request or call until one of them takes it on. */
export interface ReceptionAlert {
  id: number | string
  service_request_id?: number | string | null
  /** The phone provider's id of a call. */
  call_reference?: string | null
  acknowledged_at?: string | null
  acknowledged_by?: string | null
  can_acknowledge?: boolean
  deliveries?: AlertDelivery[]
}

export interface AlertDelivery {
  user_id: number
  name: string
  channel: string
  status: string
  last_error?: string | null
}

export interface ReceptionSettings {
  installed?: boolean
  can_manage?: boolean
  can_delegate?: boolean
  revision: number
  recipients?: Recipients
  reminder_frequency?: 'daily' | 'off'
  transfer?: Transfer
  manager_ids?: number[]
  users?: ReceptionUser[]
  push_service_enabled?: boolean
  using_workflow_defaults?: boolean
  direct_messages_installed?: boolean
}

export interface Recipients {
  phone: Recipient[]
  email: Recipient[]
}

export interface Recipient {
  user_id: number
  /** They get an email too. */
  email: boolean
}

export interface ReceptionUser {
  id: number
  name: string
  email: string
  role: string
  push_device_registered?: boolean
}

export interface Transfer {
  enabled: boolean
  destinations: TransferDestination[]
}

export interface TransferDestination {
  label: string
  recipient_user_id?: number
  availability?: 'scheduled' | 'unavailable'
  number: string
  message_email?: boolean
  notify_team?: boolean
  timezone: string
  open: string
  close: string
  /** 0 is Sunday. */
  days: number[]
}

export interface PhoneAgentState {
  enabled?: boolean
  /** As it is dialled. */
  number?: string | null
  number_formatted?: string | null
  setup_state?: string | null
  setup_message?: string | null
  can_change?: boolean
}

export const numberOf = ({ number, number_formatted }: PhoneAgentState): string =>
  number_formatted || number || ''

export type DestinationKind = 'calendar' | 'ticketing' | 'crm'

export interface DestinationSetting {
  configured?: boolean
  provider?: string | null
  target_name?: string | null
  /** Which providers there are, and whether they are connected. */
  available?: Record<string, boolean>
  auth_user_id?: number | null
}

export interface CrmSetting extends DestinationSetting {
  contact_default?: ContactDefault | null
  jobs_enabled?: boolean
  rep_policy?: RepPolicy | null
}

/** Goes back as it came, with whatever else it holds. */
export interface ContactDefault {
  record_type_name: string
  status_name: string
  [field: string]: unknown
}

export interface RepPolicy {
  default?: string
  name?: string
  /** Which teammate a sales rep is. */
  map?: Record<string, number>
}

/** What is written at a time: one of its parts. */
export type SettingsChange =
  | { reception: object }
  | { integration: object }
  | { availability_schedule: Schedule }
  | { jobnimbus_contact_default: ContactDefault | null }
  | { jobnimbus_rep_policy: RepPolicy | null }
  | { acknowledge_reception_alert: ReceptionAlert['id'] }

const PATH = '/api/service-requests/settings'

const request = createClient({
  errors: ['error', 'message'],
  fallback: 'Settings could not be saved.',
  accept: (body) => !body['error'],
  logAs: '[ServiceRequests] Settings error:',
})

export const loadSettings = (signal: AbortSignal) =>
  request<ServiceRequestSettings>(PATH, {
    signal,
    errors: [],
    fallback: 'Could not load your setup. Please try again.',
  })

export const saveSettings = (json: SettingsChange) => request(PATH, { method: 'PUT', json })

/** The reminder of a request: the settings know it as it is now. */
export function alertsByRequest(alerts: readonly ReceptionAlert[] = []) {
  return new Map(
    alerts
      .filter(({ service_request_id: id }) => id !== null && id !== undefined)
      .map((alert) => [Number(alert.service_request_id), alert]),
  )
}
