import type { MouseEvent, ReactNode } from 'react'
import type { MarkdownLinkProps } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { ButtonLink, OutsideLink } from '../../../../kit/ui/index.ts'
import { isSafeLinkHref } from '../../../../lib/urls.ts'
import { useChatHost } from '../../../useChat.tsx'
import { EmailFormExportResults } from '../export/EmailFormExportResults.tsx'
import { emailFormExportId, linkedThreadId, storedFileDownloadId } from './addresses.ts'
import { GeneratedFileLink } from './GeneratedFileLink.tsx'
import './links.css'

declare global {
  /** What the service's own links do; each belongs to another part of the app. */
  interface Window {
    qvOpenContacts?: () => void
    qvOpenProfile?: () => void
    qvOpenRoutines?: () => void
    qvOpenDrivePicker?: () => void
    qvRefreshDriveAccess?: () => void
  }
}

/** A link in a finished answer. Some of the service's own act in the app rather than lead away. */
export function MessageLink(props: MarkdownLinkProps) {
  const { openFile } = useChatHost()
  const fileId = storedFileDownloadId(props.href)
  if (!fileId) return <StreamingLink {...props} />
  return (
    <GeneratedFileLink key={fileId} fileId={fileId} href={props.href} onOpen={openFile}>
      {props.children}
    </GeneratedFileLink>
  )
}

/** The same while the answer is coming: a file may be linked before it's there. */
export function StreamingLink(props: MarkdownLinkProps) {
  const { openConversation } = useChatHost()
  const { href, title, children } = props
  if (!isSafeLinkHref(href)) return children
  const exportId = emailFormExportId(href)
  if (exportId) return <EmailFormExportResults key={exportId} uuid={exportId} />

  const threadId = linkedThreadId(href)
  if (threadId)
    return (
      <ActionLink href={href} title={title} onFollow={() => openConversation(threadId)}>
        {children}
      </ActionLink>
    )
  const action = ACTIONS[href] ?? (href.includes('openRoutines=1') ? openRoutines : null)
  if (!action) return <OutsideLink {...props} />
  return (
    <ActionLink href="#" title={title} looksLikeButton={DRIVE.has(href)} onFollow={action}>
      {children}
    </ActionLink>
  )
}

const openRoutines = () => window.qvOpenRoutines?.()

const ACTIONS: Readonly<Record<string, () => void>> = {
  '#qv-refresh-drive': () => window.qvRefreshDriveAccess?.(),
  '#qv-add-drive-files': () => window.qvOpenDrivePicker?.(),
  '#qv-open-contacts': () => window.qvOpenContacts?.(),
  '#qv-open-profile': () => window.qvOpenProfile?.(),
  '#qv-open-routines': openRoutines,
}

const DRIVE = new Set(['#qv-refresh-drive', '#qv-add-drive-files'])

interface ActionLinkProps {
  href: string
  title: string | undefined
  looksLikeButton?: boolean
  onFollow: () => void
  children: ReactNode
}

function ActionLink({ href, title, looksLikeButton, onFollow, children }: ActionLinkProps) {
  const follow = (event: MouseEvent) => {
    event.preventDefault()
    onFollow()
  }
  const link = { href, title, onClick: follow }
  return looksLikeButton ? (
    <ButtonLink {...link} tone="primary" size="small" className="qv-link-button">
      {children}
    </ButtonLink>
  ) : (
    <a {...link} className="qv-link-action">
      {children}
    </a>
  )
}
