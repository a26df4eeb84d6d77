export { usePeople, useProjects } from './account.ts'
export type { Project } from './account.ts'
export {
  addStep,
  changeTo,
  redo,
  startSteps,
  undo,
  type StepOptions,
  type Steps,
} from './history.ts'
export { checkFields } from './checks.ts'
export type { Checks } from './checks.ts'
export { readPages } from './pages.ts'
export type { Page, Pages } from './pages.ts'
export { readAnew, saveOver } from './saveOver.ts'
export { followRecords, isOutdated } from './shownLists.ts'
export { tieFields } from './tieFields.ts'
export { useBegun } from './useBegun.ts'
export { useAction } from './useAction.ts'
export type { Action } from './useAction.ts'
export { useClock } from './useClock.ts'
export { useCopy } from './useCopy.ts'
export { useDirtyGuard } from './useDirtyGuard.ts'
export { useDraft } from './useDraft.ts'
export { useFirstError } from './useFirstError.ts'
export { useFlash } from './useFlash.ts'
export { useForm } from './useForm.ts'
export type { Form } from './useForm.ts'
export { useGrowing } from './useGrowing.ts'
export { useHistory } from './useHistory.ts'
export { useLoad } from './useLoad.ts'
export type { Loaded } from './useLoad.ts'
export { useObjectUrl } from './useObjectUrl.ts'
export { usePagedList } from './usePagedList.ts'
export { usePoll } from './usePoll.ts'
export { useProviderSignIn } from './useProviderSignIn.ts'
export { useRecord, type LoadedRecord } from './useRecord.ts'
export { useSelection } from './useSelection.ts'
export type { Selection } from './useSelection.ts'
export { useSession } from './useSession.ts'
export { useSteady } from './useSteady.ts'
export { useSettled } from './useSettled.ts'
export { useWindowFocus } from './useWindowFocus.ts'
