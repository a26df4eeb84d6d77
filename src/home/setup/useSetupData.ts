import { useLoad } from '../../kit/data/index.ts'
import {
  loadAccountForSetup,
  loadDashboardTemplates,
  loadSavedOnboardingStep,
  loadStartingModels,
  loadToolMenu,
} from './load.ts'

export type SetupData = ReturnType<typeof useSetupData>

/** Loads what the user can choose from in the setup, and what is already saved. */
export function useSetupData() {
  const account = useLoad(['setup', 'account'], loadAccountForSetup)
  const dashboard = useLoad(['setup', 'templates'], loadDashboardTemplates)
  const toolMenu = useLoad(['setup', 'tools'], loadToolMenu)
  const savedStep = useLoad(['setup', 'step'], loadSavedOnboardingStep)
  const startingModels = useLoad(['setup', 'models'], (signal) => loadStartingModels(signal))
  // The step for choosing a model shows its own loading state and error.
  const sharedLoads = [account, dashboard, toolMenu, savedStep]

  return {
    account,
    dashboard,
    toolMenu,
    savedStep,
    startingModels,
    isLoading: sharedLoads.some(({ loading }) => loading),
    /** Returns the errors to show below the current step. */
    getLoadErrors({ hasChangedStep }: { hasChangedStep: boolean }) {
      // Hide the error for the list of tools once the user has changed the step, because the
      // setup also works without this list.
      const failedLoads = sharedLoads.filter(
        (load) => load.error && (!hasChangedStep || load !== toolMenu),
      )
      return {
        message: failedLoads.map(({ error }) => error).join(' '),
        retry: () => failedLoads.forEach(({ reload }) => void reload()),
        isRetrying: failedLoads.some(({ refreshing }) => refreshing),
      }
    },
  }
}
