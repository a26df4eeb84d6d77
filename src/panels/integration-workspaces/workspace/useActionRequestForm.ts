import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import type { WorkspaceAction, WorkspaceRequests } from './requests.ts'
import type { ActionForm } from './actionForm.ts'

interface ActionRequestFormOptions {
  actionForm: ActionForm
  requests: WorkspaceRequests
  viewId: string
  onPrepared: (action: WorkspaceAction) => void
}

/** The form for an action. Submitting it only prepares the action, which the user then reviews. */
export function useActionRequestForm(options: ActionRequestFormOptions) {
  const { actionForm, requests, viewId, onPrepared } = options
  // Submitting the same form again reuses the request id, whatever the error was and however long
  // ago it occurred. The service then prepares the action only once.
  const [retryIds] = useState(() =>
    createRetryIdStore({ neverExpires: true, shouldKeepId: () => true }),
  )
  return useForm(
    actionForm.values,
    async (values) => {
      const request = {
        action: actionForm.action,
        arguments: {
          ...actionForm.fixedArguments,
          ...(actionForm.toArguments?.(values) ?? values),
        },
        scope: viewId,
      }
      const preparedAction = await retryIds.send('action', request, (requestId) =>
        requests.prepareAction({ ...request, request_key: requestId }),
      )
      onPrepared(preparedAction)
      return values
    },
    // Each submit prepares another action, so the fields are read-only until the response arrives.
    { createsRecord: true, today: actionForm.todayField },
  )
}
