import { prepareMessageList, showFinishedCode } from '../../chat/index.ts'
import { installDetailsMotion } from '../../kit/motion/index.ts'
import { GUARDS, tellComing } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { followBack } from './followBack.ts'
import { followConversation } from './followConversation.ts'
import { followWindow } from './followWindow.ts'
import { keepOnePreview } from './keepOnePreview.ts'
import { loadAccountFacts } from './loadAccountFacts.ts'
import { hideSidePanel } from './hideSidePanel.ts'
import { openFromAddress } from './openFromAddress.ts'
import { openOnRequest } from './openOnRequest.ts'
import { startLater } from './startLater.ts'

export type Stop = () => void
/** Runs once when the app starts. It can return functions that end what it has started. */
export type Step = (app: App) => Stop | readonly Stop[] | void

/** All steps, in the order in which they start. */
export const STEPS: readonly Step[] = [
  () => prepareMessageList(),
  installDetailsMotion,
  ...GUARDS,
  followWindow,
  ({ panels }) => tellComing(panels.coming),
  followBack,
  followConversation,
  hideSidePanel,
  openOnRequest,
  loadAccountFacts,
  ({ checklist }) => checklist.start(),
  ({ dashboard }) => dashboard.start(),
  keepOnePreview,
  openFromAddress,
  ({ chat }) => chat.keepCurrent(),
  ({ chat }) => showFinishedCode(chat),
  ({ voice }) => voice.start(),
  startLater,
]
