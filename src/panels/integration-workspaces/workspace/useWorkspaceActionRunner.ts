import { useActionRunner } from '../../../kit/data/index.ts'

export type WorkspaceActionRunner = ReturnType<typeof useWorkspaceActionRunner>

/**
 * Runs the actions of a workspace, such as opening a view or refreshing it. They are disabled while
 * the user changes the account, because their results would be lost.
 */
export function useWorkspaceActionRunner(isAccountChanging: boolean) {
  const action = useActionRunner()
  const busy = action.busy || isAccountChanging
  return {
    ...action,
    busy,
    /** Runs an action, unless another one is still running. */
    runIfIdle: async (name: string, work: () => Promise<unknown>): Promise<boolean> =>
      busy ? false : action.run(name, work),
  }
}
