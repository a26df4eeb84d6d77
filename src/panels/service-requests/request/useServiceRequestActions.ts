import { useRunWithAlertAfterLeaving, type Action, type Loaded } from '../../../kit/data/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import { displayNameOrNotAvailable } from '../../../lib/names.ts'
import {
  changeServiceRequest,
  CONFIRM_QUESTIONS,
  markServiceRequestAs,
  type MarkAction,
  type ServiceRequest,
} from '../requests.ts'
import type { ServiceRequestUpdates } from './useServiceRequestUpdates.ts'

interface ServiceRequestActionsOptions {
  request: ServiceRequest
  requestLoad: Loaded<ServiceRequest>
  updates: ServiceRequestUpdates
  action: Action
  onArchived: () => void
}

/**
 * Returns the user's changes to an opened request. If the user leaves and a change fails, an alert
 * names the request's client.
 */
export function useServiceRequestActions(options: ServiceRequestActionsOptions) {
  const { request, requestLoad, updates, action, onArchived } = options
  const { id } = request
  const clientName = displayNameOrNotAvailable(request.client_name)
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  const toast = useToast()

  function handleReplySent(message: string) {
    toast(message)
    // The form has shown what other users did while it was open, so count that as seen.
    updates.markActivityAsSeen()
    void updates.reloadAfterChange({ marksAsRead: true })
  }

  function changeStatusOrPriority(field: 'status' | 'priority', value: string) {
    const changes = { [field]: value }
    const saveField = async () => {
      await requestLoad.changeOptimistically({
        update: (current) => ({ ...current, ...changes }),
        save: () => changeServiceRequest(id, changes),
        recordTitle: clientName,
      })
      void updates.reloadAfterChange({ marksAsRead: true })
    }
    // The user can change the field again while it is being saved.
    void action.runAlways(field, () => runWithAlertAfterLeaving(clientName, saveField))
  }

  function confirmAndMarkRequest(markAction: MarkAction) {
    const question = CONFIRM_QUESTIONS[markAction]
    if (question && !confirmAction(question)) return
    const markAndReload = async () => {
      // Wait for the pending "mark as read" request, which could otherwise overwrite this one.
      if (markAction === 'mark-unread') await updates.waitForMarkAsRead()
      await markServiceRequestAs(id, markAction)
      if (markAction === 'archive') return onArchived()
      requestLoad.setData((current) => ({ ...current, ...getFieldsAfterMarking(markAction) }))
      // Don't mark the request as read, because the user may just have marked it as unread.
      void updates.reloadAfterChange({ marksAsRead: false })
    }
    void action.run(markAction, () => runWithAlertAfterLeaving(clientName, markAndReload))
  }

  return { handleReplySent, changeStatusOrPriority, confirmAndMarkRequest }
}

function getFieldsAfterMarking(
  markAction: Exclude<MarkAction, 'archive'>,
): Partial<ServiceRequest> {
  switch (markAction) {
    case 'mark-read':
      return { read_at: new Date().toISOString() }
    case 'mark-unread':
      return { read_at: '' }
    case 'mark-spam':
      return { is_spam: true }
    case 'unmark-spam':
      return { is_spam: false }
  }
}
