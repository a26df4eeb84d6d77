import { use, useEffect } from 'react'
import { WorkspaceContext } from './panelContexts.ts'

/**
 * For saves without `useForm` or `useUnsavedWorkTracker`: while `isSaving` is true, changed
 * resources count as the panel's own changes, so the user isn't told about new data.
 */
export function useMuteUpdateNotices(isSaving: boolean): void {
  const workspace = use(WorkspaceContext)
  useEffect(() => (isSaving ? workspace?.beginSave() : undefined), [workspace, isSaving])
}
