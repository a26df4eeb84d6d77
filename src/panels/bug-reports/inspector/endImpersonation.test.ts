/*
 * Checks that only paths within the super admin pages are accepted as the return path, and that
 * others lead to the default page.
 */
import { expect, test } from 'vitest'
import { getSuperAdminReturnPath } from './endImpersonation.ts'

test.each([
  ['/superadmin/users?page=2', '/superadmin/users?page=2'],
  ['//evil.example', '/superadmin/qa-reviews'],
  ['/superadmin.evil.example', '/superadmin/qa-reviews'],
  ['https://evil.example/superadmin', '/superadmin/qa-reviews'],
])('“Return to Super Admin” with the requested path %s opens %s', (requestedPath, path) => {
  // Encoded so that a "?" or "=" in the requested path stays part of `qa_return`.
  const address = `https://app.example/v2/chat?qa_return=${encodeURIComponent(requestedPath)}`
  expect(getSuperAdminReturnPath(address)).toBe(path)
})
