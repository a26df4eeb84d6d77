import { defineDialog } from '../../kit/panels/index.ts'

/** Dialogs that belong to the app's frame instead of a feature. */
export const frameDialogs = [
  defineDialog({ name: 'logout', load: () => import('./LogoutDialog.tsx') }),
  defineDialog({ name: 'new_folder', load: () => import('./NewFolderDialog.tsx') }),
  defineDialog({ name: 'move_thread', load: () => import('./MoveThreadDialog.tsx') }),
  defineDialog({ name: 'creatives_notice', load: () => import('./CreativesDeviceNotice.tsx') }),
]
