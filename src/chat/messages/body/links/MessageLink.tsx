import type { MouseEvent, ReactNode } from 'react'
import type { MarkdownLinkProps } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { ButtonLink, OutsideLink } from '../../../../kit/ui/index.ts'
import { useChatHost } from '../../../useChat.tsx'
import { EmailFormExportResults } from '../export/EmailFormExportResults.tsx'
import { emailFormExportId, linkedThreadId, storedFileDownloadId } from './addresses.ts'
import { GeneratedFileLink } from './GeneratedFileLink.tsx'
import './links.css'

declare global {
  /** Functions for the service's own links. Each is defined by another part of the app. */
  interface Window {
    qvOpenContacts?: () => void
    qvOpenProfile?: () => void
    qvOpenRoutines?: () => void
    qvOpenDrivePicker?: () => void
    qvRefreshDriveAccess?: () => void
  }
}

/** A link in a finished answer. Some links from the service trigger an action in the app. */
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

/**
 * A link in a streaming answer. It has no preview for files, because a file may be linked before it
 * exists.
 */
export function StreamingLink(props: MarkdownLinkProps) {
  const { openConversation } = useChatHost()
  const { href, title, children } = props
  const panel = panelOf(href)
  const exportId = emailFormExportId(href)
  if (exportId) return <EmailFormExportResults key={exportId} uuid={exportId} />

  const threadId = linkedThreadId(href)
  if (threadId)
    return (
      <ActionLink href={href} title={title} onFollow={() => openConversation(threadId)}>
        {children}
      </ActionLink>
    )
  const action = panel ? OPENERS[panel] : DRIVE[href]
  if (!action) return <OutsideLink {...props} />
  return (
    <ActionLink href="#" title={title} looksLikeButton={!panel} onFollow={action}>
      {children}
    </ActionLink>
  )
}

const OPENERS = {
  contacts: () => window.qvOpenContacts?.(),
  profile: () => window.qvOpenProfile?.(),
  routines: () => window.qvOpenRoutines?.(),
}

function panelOf(href: string): keyof typeof OPENERS | undefined {
  if (href === '#qv-open-contacts') return 'contacts'
  if (href === '#qv-open-profile') return 'profile'
  if (href === '#qv-open-routines' || href.includes('openRoutines=1')) return 'routines'
  return undefined
}

const DRIVE: Readonly<Record<string, () => void>> = {
  '#qv-refresh-drive': () => window.qvRefreshDriveAccess?.(),
  '#qv-add-drive-files': () => window.qvOpenDrivePicker?.(),
}

interface ActionLinkProps {
  href: string
  title: string | undefined
  looksLikeButton?: boolean
  onFollow: () => void
  children: ReactNode
}

function ActionLink({ href, title, looksLikeButton, onFollow, children }: ActionLinkProps) {
  const follow = (event: MouseEvent) => {
    // Let the browser open a conversation in another tab or window.
    if (href !== '#' && (event.ctrlKey || event.metaKey || event.shiftKey)) return
    event.preventDefault()
    onFollow()
  }
  const link = { href, title, onClick: follow }
  return looksLikeButton ? (
    <ButtonLink {...link} size="small" className="qv-link-button">
      {children}
    </ButtonLink>
  ) : (
    <a {...link} className="qv-link-action">
      {children}
    </a>
  )
}
