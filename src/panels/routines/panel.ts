import { definePanel, type OwnHost } from '../../kit/panels/index.ts'

/*
 * The targets of these panels are agreed with the service. It calls routines "subagents", and their
 * results "findings".
 */

/**
 * Returns a function that opens the Files panel in its "outputs" section, which contains the files
 * created by routines.
 */
const createOpenOutputFilesHandler = (host: Pick<OwnHost, 'open'>) => () =>
  host.open('files', { origin: 'outputs' })

export const routines = definePanel({
  id: 'routines',
  load: () => import('./list/RoutinesPanel.tsx'),
  names: { assistant: 'routines', dashboard: 'routinesList', address: 'openRoutines' },
  wide: true,
  defaultTarget: { activeTab: 'results' },
  keptTargets: ['activeTab'],
  selectAppFacts: ({ personaName }) => ({ personaName }),
  props: (host, { activeTab }, { personaName }) => ({
    tab: activeTab,
    personaName,
    onTab: (tab) => host.changeTarget({ activeTab: tab }),
    onEdit: (routineId) =>
      host.openRelated('routine_edit', {
        subagentId: routineId,
        initialMode: null,
        backTo: 'list',
      }),
    onShowRuns: (routineId) =>
      host.openRelated('routine_runs', { subagentId: routineId, backTo: 'list' }),
    onFiles: createOpenOutputFilesHandler(host),
  }),
})

export const routineFindings = definePanel({
  id: 'routine_findings',
  load: () => import('./results/RoutineResultsPanel.tsx'),
  names: { dashboard: 'routineFindings', address: 'openFindings' },
  wide: true,
  defaultTarget: { backTo: 'list' },
  props: (host) => ({ onFiles: createOpenOutputFilesHandler(host) }),
})

export const routineRuns = definePanel({
  id: 'routine_runs',
  load: () => import('./runs/RoutineRunsPanel.tsx'),
  wide: true,
  defaultTarget: { subagentId: null, backTo: 'list' },
  requiredTargetKey: 'subagentId',
  getSelectedIds: ({ subagentId }) => ({ routine_id: subagentId }),
  props: (host, { subagentId }) => ({
    routineId: subagentId ?? 0,
    onEdit: (routineId) =>
      host.openRelated('routine_edit', {
        subagentId: routineId,
        initialMode: null,
        backTo: 'runs',
      }),
    onFiles: createOpenOutputFilesHandler(host),
  }),
})

export const routineEdit = definePanel({
  id: 'routine_edit',
  load: () => import('./editor/RoutineEditorPanel.tsx'),
  names: { dashboard: 'routineEdit', address: 'createRoutine' },
  wide: true,
  defaultTarget: { subagentId: null, initialMode: null, backTo: 'list' },
  getSelectedIds: ({ subagentId }) => ({ routine_id: subagentId }),
  leaveQuestion: 'Discard unsaved Routine changes?',
  selectAppFacts: ({ personaName }) => ({ personaName }),
  props: (host, { subagentId, initialMode }, { personaName }) => ({
    routineId: subagentId,
    initialMode,
    personaName,
    onSaved(isCreated) {
      if (!isCreated) return
      // Go back to "My Routines", which shows the new routine or the progress of its setup. "soon" waits
      // a moment, so that the user sees that the routine was saved.
      host.changeTarget({ backTo: 'mine' })
      host.goBack('soon')
    },
  }),
})
