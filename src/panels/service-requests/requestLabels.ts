import type { IconName } from '../../kit/icons/index.ts'
import type { Tone } from '../../kit/ui/index.ts'
import { shortenText, titleCaseKey } from '../../lib/text.ts'
import { formatDate, parseTimeFromService } from '../../lib/time.ts'
import type { ServiceRequest } from './requests.ts'

interface RequestType {
  icon: IconName
  label: string
}

const TYPES: Partial<Record<string, RequestType>> = {
  appointment: { icon: 'calendar', label: 'Appointment' },
  support: { icon: 'settings', label: 'Support' },
  quote: { icon: 'quote', label: 'Quote' },
  general_inquiry: { icon: 'chat', label: 'Inquiry' },
  staff_message: { icon: 'person', label: 'Staff' },
  complaint: { icon: 'warning', label: 'Complaint' },
  follow_up: { icon: 'back', label: 'Follow-up' },
}

export const getRequestTypeLabelAndIcon = (type: string): RequestType =>
  TYPES[type] ?? { icon: 'file', label: titleCaseKey(type) }

export const STATUS_TONES: Partial<Record<string, Tone>> = {
  requested: 'warning',
  confirmed: 'success',
  in_progress: 'info',
  waiting: 'accent',
  resolved: 'success',
  completed: 'success',
  cancelled: 'neutral',
  no_show: 'error',
}

export const PRIORITY_TONES: Partial<Record<string, Tone>> = { urgent: 'error', high: 'high' }

const AGE_TONES: Partial<Record<string, Tone>> = {
  red: 'error',
  orange: 'high',
  yellow: 'warning',
  green: 'success',
}

export const getRequestAgeTone = ({ age_indicator }: ServiceRequest): Tone =>
  AGE_TONES[age_indicator] ?? 'neutral'

const SOURCES: Partial<Record<string, string>> = {
  phone: 'Phone',
  widget: 'Widget',
  email: 'Email',
  chat: 'Chat',
}

export const getRequestSourceLabel = ({ source, source_reference_type }: ServiceRequest): string =>
  source_reference_type === 'website_form' ? 'Website form' : (SOURCES[source] ?? 'Manual')

/** Returns the title of the panel while this request is open. */
export function getRequestTitle({ id, subject, request_type }: ServiceRequest): string {
  return shortenText(subject || `${TYPES[request_type]?.label ?? 'Request'} #${id}`, 30)
}

/** Returns how long ago a request was created, such as "5m ago", "yesterday" or "12d ago". */
export function formatRequestAge(created: string, now: number): string {
  const time = parseTimeFromService(created)
  if (!time) return ''
  const minutes = Math.floor((now - time.getTime()) / 60_000)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes}m ago`
  if (minutes < 1440) return `${Math.floor(minutes / 60)}h ago`
  const days = Math.floor(minutes / 1440)
  return days === 1 ? 'yesterday' : `${days}d ago`
}

/**
 * Formats the day of an appointment: "2026-03-05" becomes "Mar 5, 2026". Customers also say "March
 * 5" or "any morning", which is returned unchanged.
 */
export const formatAppointmentDay = (value: string): string =>
  (/^\d{4}-\d\d-\d\d/.test(value) && formatDate(value)) || value

/** Formats the time of an appointment: "14:30" becomes "2:30 PM". */
export function formatAppointmentTime(value: string): string {
  if (!value) return ''
  const [hour = '', minutes = '00'] = value.split(':')
  const hours = Number.parseInt(hour, 10)
  if (Number.isNaN(hours)) return value
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'AM' : 'PM'}`
}
