import { bugReport } from '../../chat/tools/bug-report/dialog.ts'
import { promptLibrary } from '../../chat/tools/prompts/dialog.ts'
import { voiceSettings } from '../../chat/voice/settings/dialog.ts'
import { projectNote } from '../../chat/tools/notes/dialog.ts'
import { secondOpinion } from '../../chat/tools/second-opinion/dialog.ts'
import { shareResponse, shareThread } from '../../chat/tools/sharing/dialog.ts'
import { relatedWork } from '../../chat/tools/thread-actions/dialog.ts'
import { defineDialog, type RegisteredDialog } from '../../kit/panels/index.ts'

/** The dialogs over the whole app, one line each. Nothing leads to one that isn't here. */
export const DIALOGS: readonly RegisteredDialog[] = [
  bugReport,
  promptLibrary,
  voiceSettings,
  secondOpinion,
  shareThread,
  shareResponse,
  projectNote,
  relatedWork,
  defineDialog({ name: 'logout', load: () => import('./LogoutDialog.tsx') }),
  defineDialog({ name: 'new_folder', load: () => import('./NewFolderDialog.tsx') }),
  defineDialog({ name: 'move_thread', load: () => import('./MoveThreadDialog.tsx') }),
  defineDialog({ name: 'creatives_notice', load: () => import('./CreativesDeviceNotice.tsx') }),
]
