import { use, useEffect } from 'react'
import { WorkspaceContext } from './panelContexts.ts'

/** For what is saved without `useForm` and `useUnsaved`: what it changes is no news to the panel around. */
export function useOwnChanges(isSaving: boolean): void {
  const workspace = use(WorkspaceContext)
  useEffect(() => (isSaving ? workspace?.beginSave() : undefined), [workspace, isSaving])
}
