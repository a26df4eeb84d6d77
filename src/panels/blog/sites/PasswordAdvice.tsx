import { Notice, NewTabLink } from '../../../kit/ui/index.ts'

const DOCS = 'https://make.wordpress.org/core/2020/11/05/application-passwords-integration-guide/'

/** Recommends connecting with a separate WordPress user instead of an administrator. */
export const PasswordAdvice = ({ children }: { children: string }) => (
  <Notice>
    <strong>Security recommendation</strong>
    <p>{children}</p>
    <NewTabLink href={DOCS}>WordPress Application Passwords docs</NewTabLink>
  </Notice>
)
