import { createHttpClient } from '../../lib/http.ts'
import {
  anyId,
  dictionary,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
  partialObject,
  text,
  withSent,
  type Fields,
  type Read,
} from '../../lib/read.ts'

/** Reads a flag that defaults to true. */
const readFlagOrDefaultTrue = (value: unknown): boolean => flag(value ?? true)

const readDay = partialObject({ open: text, close: text, closed: flag })

const readSchedule = partialObject({
  mon: readDay,
  tue: readDay,
  wed: readDay,
  thu: readDay,
  fri: readDay,
  sat: readDay,
  sun: readDay,
})

export type Schedule = Read<typeof readSchedule>

const readDelivery = object({
  user_id: anyId,
  name: text,
  channel: text,
  status: text,
  last_error: text,
})

export type AlertDelivery = Read<typeof readDelivery>

/**
 * Asks several people to respond to a request or call, and reminds them until one of them claims it
 * with "I’m handling this". The service calls this "acknowledge."
 */
export const readAlert = object({
  id: idAsIs,
  service_request_id: optional(id),
  /** ID of the call at the phone provider. */
  call_reference: text,
  acknowledged_at: text,
  acknowledged_by: text,
  can_acknowledge: readFlagOrDefaultTrue,
  deliveries: list(readDelivery),
})

export type ReceptionAlert = Read<typeof readAlert>

/** A user who is notified of new requests. If `email` is true, they also get an email. */
const readRecipient = object({ user_id: id, email: flag })

export type Recipient = Read<typeof readRecipient>

const readRecipients = object({ phone: list(readRecipient), email: list(readRecipient) })

export type Recipients = Read<typeof readRecipients>

const readUser = object({
  id,
  name: text,
  email: text,
  role: text,
  push_device_registered: flag,
})

export type ReceptionUser = Read<typeof readUser>

const readTransferDestination = object({
  label: text,
  recipient_user_id: optional(id),
  availability: oneOf('scheduled', 'unavailable'),
  number: text,
  message_email: readFlagOrDefaultTrue,
  notify_team: readFlagOrDefaultTrue,
  timezone: text,
  open: text,
  close: text,
  /** Weekdays on which calls can be transferred to this destination. 0 is Sunday. */
  days: list(number),
})

export type TransferDestination = Read<typeof readTransferDestination>

const readReception = object({
  installed: flag,
  can_manage: optional(flag),
  can_delegate: flag,
  revision: number,
  recipients: readRecipients,
  reminder_frequency: oneOf('daily', 'off'),
  transfer: object({ enabled: flag, destinations: list(readTransferDestination) }),
  manager_ids: list(id),
  users: list(readUser),
  push_service_enabled: flag,
  using_workflow_defaults: flag,
  direct_messages_installed: readFlagOrDefaultTrue,
})

export type ReceptionSettings = Read<typeof readReception>

export const readPhoneAgent = object({
  enabled: flag,
  /** The assistant's phone number in the format for dialing. */
  number: text,
  number_formatted: text,
  setup_state: text,
  setup_message: text,
  can_change: flag,
})

export type PhoneAgentState = Read<typeof readPhoneAgent>

export const getDisplayedPhoneNumber = ({
  number: dialedNumber,
  number_formatted,
}: PhoneAgentState): string => number_formatted || dialedNumber

export type DestinationKind = 'calendar' | 'ticketing' | 'crm'

const destinationFields = {
  configured: flag,
  provider: text,
  target_name: text,
  /** Providers to which requests can be copied, and whether each one is connected. */
  available: dictionary(flag),
  auth_user_id: optional(idAsIs),
}

const readDestinationSetting = object(destinationFields)

export type DestinationSetting = Read<typeof readDestinationSetting>

/**
 * Default settings for contacts that are created in JobNimbus. The `sent` field contains the
 * original record, which is sent back unchanged.
 */
export const readContactDefault = withSent(object({ record_type_name: text, status_name: text }))

export type ContactDefault = Read<typeof readContactDefault>

const readPolicy = object({
  default: text,
  name: text,
  /** Maps the IDs of sales reps in JobNimbus to the IDs of the matching teammates. */
  map: dictionary(id),
})

export type RepPolicy = Read<typeof readPolicy>

/** Settings for how the company receives requests. */
const readSettings = object({
  reception: readReception,
  phone_agent: readPhoneAgent,
  availability_schedule: readSchedule,
  calendar: readDestinationSetting,
  ticketing: readDestinationSetting,
  crm: object({
    ...destinationFields,
    contact_default: optional(readContactDefault),
    jobs_enabled: flag,
    rep_policy: optional(readPolicy),
  }),
  reception_alerts: list(readAlert),
})

export type ServiceRequestSettings = Read<typeof readSettings>

/** A change to the settings. Each request only contains one of these parts. */
export type SettingsChange =
  | { reception: object }
  | { integration: object }
  | { availability_schedule: Schedule }
  | { jobnimbus_contact_default: ContactDefault['sent'] | null }
  | { jobnimbus_rep_policy: Pick<RepPolicy, 'default' | 'map'> | null }
  | { acknowledge_reception_alert: ReceptionAlert['id'] }

const PATH = '/api/service-requests/settings'

/**
 * Returns whether a request to the service has succeeded. Even a response with the status 200 can
 * report a failure in its `success` or `error` field.
 */
export const isSuccessfulResponse = ({ success, error }: Fields): boolean =>
  success !== false && !error

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Settings could not be saved.',
  isSuccess: isSuccessfulResponse,
  logPrefix: '[ServiceRequests] Settings error:',
})

export const loadServiceRequestSettings = (signal: AbortSignal) =>
  request(PATH, {
    signal,
    read: readSettings,
    errorMessageSources: [],
    fallbackMessage: 'Could not load your setup. Please try again.',
  })

export const saveServiceRequestSettings = (json: SettingsChange) =>
  request(PATH, { method: 'PUT', json })

/**
 * Maps request IDs to their alerts in the settings. These are more current than the alerts in the
 * loaded requests.
 */
export const mapAlertsByRequestId = (alerts: readonly ReceptionAlert[] = []) =>
  new Map(alerts.map((alert) => [alert.service_request_id, alert]))
