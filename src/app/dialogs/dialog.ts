import { defineDialog } from '../../kit/panels/index.ts'

/** General dialogs that don't belong to a particular panel or feature. */
export const frameDialogs = [
  defineDialog({ name: 'logout', load: () => import('./LogoutDialog.tsx') }),
  defineDialog({ name: 'new_folder', load: () => import('./NewFolderDialog.tsx') }),
  defineDialog({ name: 'move_thread', load: () => import('./MoveThreadDialog.tsx') }),
  defineDialog({ name: 'creatives_notice', load: () => import('./CreativesDeviceNotice.tsx') }),
]
