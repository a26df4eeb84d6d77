import { storeSignInState } from '../../../lib/currentUser.ts'
import { createHttpClient } from '../../../lib/http.ts'

const DEFAULT_RETURN_PATH = '/superadmin/qa-reviews'

/**
 * Returns the path of the page from which the super admin came. Paths outside of the super admin
 * pages are ignored.
 */
export function getSuperAdminReturnPath(address: string): string {
  const requestedPath = URL.canParse(address)
    ? new URL(address).searchParams.get('qa_return')
    : null
  return requestedPath && /^\/superadmin(?:[/?#]|$)/.test(requestedPath)
    ? requestedPath
    : DEFAULT_RETURN_PATH
}

const request = createHttpClient({ fallbackMessage: 'Return to Super Admin failed' })

/** Ends the super admin's session as another user, and opens a super admin page. */
export async function endImpersonation(returnPath: string): Promise<void> {
  const form = new FormData()
  form.set('return_to', returnPath)
  await request('/superadmin/stop-impersonation', {
    method: 'POST',
    form,
    headers: { Accept: 'text/html,application/xhtml+xml' },
    read: 'text',
  })
  storeSignInState(false)
  location.replace(returnPath)
}
