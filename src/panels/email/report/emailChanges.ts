import { emitAppEvent } from '../../../lib/events.ts'
import { dictionary, flag, number, object, optional, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readConversation, requestReviews, type ReportPage, type ReviewedEmail } from './report.ts'

/** Identifies an email from a report when sending requests to the service. */
export interface EmailReference {
  reviewUuid: string
  emailId: number
  threadId: number | null
  /**
   * Identifies the email itself. Unlike `emailId`, it's the same in every review that contains the
   * email.
   */
  messageKey: string
}

const getReviewedEmailUrl = ({ reviewUuid, emailId }: EmailReference) =>
  path`/runs/${reviewUuid}/items/${emailId}`

/** Tells the assistant which email the user is looking at. Errors are ignored. */
export function reportFocusedEmailToAssistant(emailReference: EmailReference): void {
  void requestReviews(`${getReviewedEmailUrl(emailReference)}/focus`, {
    method: 'POST',
    json: { thread_id: emailReference.threadId },
  }).catch(() => {})
}

const idempotentRequest = createIdempotentClient(requestReviews, 'client_request_id')
/** The endpoint for leads expects the request id in a header instead of the body. */
const idempotentRequestWithHeaderId = createIdempotentClient(requestReviews)
const readMessage = object({ message: text })
const createTriageRequestIdFormatter = (action: string) => (id: string) => `triage-${action}-${id}`

/** Marks an email as read if it is unread, and vice versa. Returns whether it is unread now. */
export async function changeReadState(
  emailReference: EmailReference,
  wasUnread: boolean,
): Promise<boolean> {
  reportFocusedEmailToAssistant(emailReference)
  const { is_unread } = await idempotentRequest.update(
    `${getReviewedEmailUrl(emailReference)}/read-state`,
    {
      method: 'PATCH',
      json: {
        read: wasUnread,
        expected_current_state: wasUnread ? 'unread' : 'read',
        thread_id: emailReference.threadId,
      },
      formatId: createTriageRequestIdFormatter('read'),
      isSuccess: (answer) => typeof answer['is_unread'] === 'boolean',
      read: object({ is_unread: flag }),
      fallbackMessage: 'Could not change read state.',
    },
  )
  return is_unread
}

export type SenderAction = 'always_show' | 'always_skip' | 'priority_watch' | 'add_contact'

const OPPOSITE_ACTIONS: Partial<Record<SenderAction, SenderAction>> = {
  always_show: 'always_skip',
  always_skip: 'always_show',
}

/**
 * Adds an action to those that the user has already run for a sender. "Always Show" replaces
 * "Always Skip", and vice versa.
 */
export const appendActionReplacingOpposite = (
  completedActions: readonly SenderAction[] = [],
  action: SenderAction,
): readonly SenderAction[] => [
  ...completedActions.filter((other) => other !== action && other !== OPPOSITE_ACTIONS[action]),
  action,
]

export async function runSenderAction(
  emailReference: EmailReference,
  action: SenderAction,
  contact_type: string,
): Promise<string> {
  reportFocusedEmailToAssistant(emailReference)
  const createsContact = action === 'add_contact'
  const write = createsContact ? idempotentRequest.create : idempotentRequest.update
  const { message } = await write(`${getReviewedEmailUrl(emailReference)}/sender-action`, {
    read: readMessage,
    json: {
      action,
      ...(createsContact && { contact_type }),
      thread_id: emailReference.threadId,
    },
    formatId: createTriageRequestIdFormatter(action),
    fallbackMessage: 'Could not update this sender.',
  })
  emitAppEvent('quorvin:email-preferences-updated')
  return message || 'Saved.'
}

export async function addEmailToLeads(emailReference: EmailReference): Promise<string> {
  const { message } = await idempotentRequestWithHeaderId.create(
    `${getReviewedEmailUrl(emailReference)}/lead`,
    {
      read: readMessage,
      json: {},
      isSuccess: ({ success }) => success === true,
      fallbackMessage: 'Could not add this email to Lead Tracker.',
    },
  )
  return message || 'Added to Lead Tracker.'
}

export type Correction =
  | { kind: 'state'; state: string; version: number; date?: string }
  | { kind: 'feedback'; value: string }

const readCorrection = object({
  message: text,
  conversation: optional(readConversation),
  category: text,
  /**
   * Updated totals of the report, such as the number of priority emails. Only contains those that
   * have changed.
   */
  counts: dictionary(number),
})
export type CorrectionAnswer = Read<typeof readCorrection>

export const saveReportCorrection = (emailReference: EmailReference, correction: Correction) =>
  requestReviews(`${getReviewedEmailUrl(emailReference)}/correction`, {
    read: readCorrection,
    method: 'POST',
    json: correction,
    fallbackMessage: 'Could not save this change.',
  })

/**
 * Updates the displayed report after the user has corrected the priority of an email or the status
 * of its conversation. A new status applies to all emails of the conversation.
 */
export function applyCorrectionToReport<
  Shown extends { items: ReviewedEmail[]; lastResponse: ReportPage },
>(
  displayedReport: Shown,
  emailId: number,
  { conversation, category, counts }: Omit<CorrectionAnswer, 'message'>,
): Shown {
  const applyCorrectionToEmail = (email: ReviewedEmail): ReviewedEmail => {
    if (conversation)
      return email.conversation?.key === conversation.key ? { ...email, conversation } : email
    return category && email.id === emailId ? { ...email, category } : email
  }
  const { lastResponse } = displayedReport
  return {
    ...displayedReport,
    items: displayedReport.items.map(applyCorrectionToEmail),
    lastResponse: { ...lastResponse, review: { ...lastResponse.review, ...counts } },
  }
}
