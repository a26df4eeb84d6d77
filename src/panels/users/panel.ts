import { definePanel } from '../../kit/panels/index.ts'

export const users = definePanel({
  id: 'users',
  load: () => import('./list/UserManagerPanel.tsx'),
  names: { assistant: 'user_manager', address: 'openUserManager' },
  wide: true,
  props: (host) => ({
    onOpenCreate: () => host.openRelated('user_edit', { userId: null, backTo: 'manager' }),
    onOpenEdit: (userId: number, userName: string) =>
      host.openRelated('user_edit', { userId, userName, backTo: 'manager' }),
  }),
})

export const userEdit = definePanel({
  id: 'user_edit',
  load: () => import('./editor/UserEditPanel.tsx'),
  defaultTarget: { userId: null, userName: null, backTo: 'manager' },
  wide: true,
  leaveQuestion: 'Discard unsaved User changes?',
  props: (host, { userId, userName }) => ({
    userId,
    userName,
    onCreated: (id: number, name: string) => host.changeTarget({ userId: id, userName: name }),
    changeSession: host.changeSession,
  }),
})
