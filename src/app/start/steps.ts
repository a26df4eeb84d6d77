import { preloadMessageList, openCodeWhenAnswerFinishes } from '../../chat/index.ts'
import { installDetailsMotion } from '../../kit/motion/index.ts'
import { GUARDS, registerNavigationFinisher } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { handleBrowserBack } from './handleBrowserBack.ts'
import { closeOnConversationChange } from './closeOnConversationChange.ts'
import { watchWindowSize } from './watchWindowSize.ts'
import { keepOnePreview } from './keepOnePreview.ts'
import { loadAccountFacts } from './loadAccountFacts.ts'
import { hideSidePanel } from './hideSidePanel.ts'
import { openFromUrl } from './openFromUrl.ts'
import { openOnRequest } from './openOnRequest.ts'
import { startNonUrgentSteps } from './startNonUrgentSteps.ts'
import { warnDuringUploads } from './warnDuringUploads.ts'

export type Stop = () => void
/** A task that runs when the app starts. It can return functions that stop what it has started. */
export type Step = (app: App) => Stop | readonly Stop[] | void

/** All startup tasks, in the order in which they run. */
export const STEPS: readonly Step[] = [
  () => preloadMessageList(),
  installDetailsMotion,
  // Fixes for input problems on the whole page, such as accidental clicks
  ...GUARDS,
  watchWindowSize,
  ({ panels }) => registerNavigationFinisher(panels.getNavigationFinisher),
  handleBrowserBack,
  closeOnConversationChange,
  hideSidePanel,
  openOnRequest,
  loadAccountFacts,
  ({ checklist }) => checklist.start(),
  ({ dashboard }) => dashboard.start(),
  keepOnePreview,
  openFromUrl,
  ({ chat }) => chat.startAutoRefresh(),
  ({ chat }) => openCodeWhenAnswerFinishes(chat),
  ({ voice }) => voice.start(),
  warnDuringUploads,
  startNonUrgentSteps,
]
