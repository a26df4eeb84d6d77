import { shortenText } from '../../../lib/text.ts'
import { isNativeApp } from '../../../lib/session.ts'
import type { DeviceLocation } from '../contract.ts'
import type { StoredFile } from '../ports.ts'
import type { Turn } from './turn.ts'

/** Data for a message that is collected before the message is sent. */
export interface SendFormDetails {
  threadId: number
  model: string
  isAnswerSpoken: boolean
  location: DeviceLocation | null
  attachments: Attachments
  acceptsFollowups: boolean
}

export interface Attachments {
  /** Files that were stored while the user was writing. */
  storedEarlier: StoredFile[]
  failedUploads: File[]
  /** Files that were stored right before this request. */
  storedNow: StoredFile[]
  /** Files that are sent with the message itself. */
  unstoredFiles: File[]
}

type Field = [name: string, value: string | number | File | null | undefined]

/**
 * Creates the form data of a message. The service expects the fields in this order, without empty
 * ones.
 */
export function buildMessageFormData(turn: Turn, details: SendFormDetails): FormData {
  const { input, start } = turn
  const isNew = start.threadId === null
  const { storedEarlier, failedUploads, storedNow, unstoredFiles } = details.attachments
  const fields: Field[] = [
    ['message', input.text],
    ['onedrive_selection', start.driveFile && JSON.stringify(start.driveFile)],
    ['voice_turn_id', input.spoken?.turnId],
    ['panel_context', turn.panels.context],
    ['panel_visual_snapshot', turn.panels.visualDraft],
    ['panel_visual_preview', turn.panels.visualPreview],
    ['client_request_id', turn.requestId],
    ['model', details.model],
    ['voice_response', details.isAnswerSpoken ? '1' : '0'],
    ['conversation_mode', getClientMode(details.isAnswerSpoken || input.spoken !== undefined)],
    ['progress_id', turn.progressId],
    ['quick_action', input.quickAction],
    ['vocal_emotion', input.spoken?.emotion && JSON.stringify(input.spoken.emotion)],
    ['folder_id', isNew ? start.destination.folderId : null],
    ['project_id', isNew ? (input.projectId ?? start.destination.projectId) : null],
    ['thread_id', details.threadId],
    ['device_location', details.location && JSON.stringify(details.location)],
    ...createFileIdFields(storedEarlier),
    ...failedUploads.map(({ name }, index): Field => [
      `attachment_unavailable[${index}][name]`,
      shortenText(name, 255),
    ]),
    ...createFileIdFields(storedNow),
    ...unstoredFiles.map((file): Field => ['attachments[]', file]),
    ['followup_mode', details.acceptsFollowups ? '1' : null],
  ]
  const form = new FormData()
  for (const [name, value] of fields)
    if (value instanceof File) form.append(name, value)
    else if (value !== null && value !== undefined) form.append(name, String(value))
  return form
}

function createFileIdFields(storedFiles: readonly StoredFile[]): Field[] {
  // The service may store identical files only once, with the same ID.
  const uniqueIds = new Set(storedFiles.map(({ id }) => id))
  return [...uniqueIds].map((id) => ['attachment_file_ids[]', id])
}

function getClientMode(isVoice: boolean): string {
  const matchesMediaQuery = (query: string) => globalThis.matchMedia?.(query).matches === true
  if (isVoice) return 'voice'
  if (isNativeApp()) return 'native'
  if (matchesMediaQuery('(display-mode: standalone)') || isIosHomeScreenWebApp()) return 'pwa'
  return matchesMediaQuery('(max-width: 767px)') ? 'mobile' : 'desktop'
}

const isIosHomeScreenWebApp = () =>
  (globalThis.navigator as { standalone?: boolean })?.standalone === true
