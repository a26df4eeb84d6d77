import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { flag, id, list, number, object, text, type Read } from '../../lib/read.ts'

const readUser = object({
  id,
  name: text,
  preferred_name: text,
  email: text,
  role: text,
  /** "on_hold" means that the user needs to be approved. */
  account_status: text,
  is_account_owner: flag,
  company_name: text,
  company_is_internal: flag,
  created_at: text,
  memory_manager_access: flag,
  finance_can_view: flag,
  finance_can_manage_connections: flag,
})

export type AdminUser = Read<typeof readUser>

const readUsers = object({
  users: list(readUser),
  stats: object({
    total: number,
    staff_admin: number,
    clients: number,
    pending_approval: number,
    finance_viewers: number,
    finance_connection_admins: number,
  }),
})

export type AdminUserList = Read<typeof readUsers>

const request = createHttpClient({
  base: '/admin/users',
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to load users',
})

export const loadUsers = (signal?: AbortSignal) => request('', { signal, read: readUsers })

const sendUserAction = (action: string, json: object, failureText: string) =>
  request(`/${action}`, {
    method: 'POST',
    json,
    isSuccess: (body) => body['success'] === true,
    ...getDefaultErrorMessageOptions(failureText),
  })

export const approveUser = (user_id: number) =>
  sendUserAction('approve', { user_id }, 'Approve failed')

export const saveUserRole = (user_id: number, role: string) =>
  sendUserAction('update-role', { user_id, role }, 'Role update failed')

export const deleteUser = (user_id: number) =>
  sendUserAction('delete', { user_id }, 'Delete failed')

export const ROLES = [
  { value: 'admin', label: 'Admin' },
  { value: 'staff', label: 'Staff' },
  { value: 'client', label: 'Client' },
]

export interface UserBadge {
  label: string
  tone: Tone
  title?: string
}

const STATUSES: Record<string, UserBadge> = {
  on_hold: { label: 'On Hold', tone: 'warning' },
  vip: { label: 'VIP', tone: 'accent' },
  at_risk: { label: 'At Risk', tone: 'error' },
  archived: { label: 'Archived', tone: 'neutral' },
}
export const getAccountStatusBadge = (status: string): UserBadge =>
  STATUSES[status] ?? { label: 'Active', tone: 'success' }

const ROLE_TONES: Record<string, Tone> = { admin: 'error', staff: 'info', client: 'success' }
export const getRoleBadge = (role: string): UserBadge => ({
  label: role.toUpperCase(),
  tone: ROLE_TONES[role] ?? 'neutral',
})

export function getMemoryAccessBadge(user: AdminUser): UserBadge {
  if (user.is_account_owner)
    return { label: 'Mem ✓', tone: 'success', title: 'Account owner always has access' }
  if (user.role !== 'admin')
    return { label: '—', tone: 'neutral', title: 'Memory Manager is admin-only' }
  return user.memory_manager_access
    ? { label: 'Mem ✓', tone: 'success', title: 'Can access Memory Manager' }
    : { label: 'Mem ✗', tone: 'neutral', title: 'Cannot access Memory Manager' }
}

export function getFinanceAccessBadge(user: AdminUser): UserBadge {
  if (user.is_account_owner)
    return {
      label: 'Fin Admin',
      tone: 'success',
      title: 'Account owner always has Finance Viewer and Finance Connection Admin',
    }
  if (user.finance_can_manage_connections)
    return {
      label: 'Fin Admin',
      tone: 'success',
      title:
        'Can view financial data, manage provider connections, and use enabled approved finance writes',
    }
  if (user.finance_can_view)
    return {
      label: 'Fin View',
      tone: 'info',
      title: 'Can view financial data through Quorvin chat and panels',
    }
  return user.role === 'client'
    ? {
        label: '—',
        tone: 'neutral',
        title: 'Financial access is not assignable to Client users',
      }
    : {
        label: 'No Fin',
        tone: 'neutral',
        title: 'No financial access assigned. Edit this user to assign access.',
      }
}
