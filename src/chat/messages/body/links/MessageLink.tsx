import type { MouseEvent, ReactNode } from 'react'
import type { MarkdownLinkProps } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { ButtonLink, NewTabLink } from '../../../../kit/ui/index.ts'
import { useChatHost } from '../../../useChatState.tsx'
import { EmailFormExportResults } from '../export/EmailFormExportResults.tsx'
import { emailFormExportId, getLinkedThreadId, storedFileDownloadId } from './addresses.ts'
import { GeneratedFileLink } from './GeneratedFileLink.tsx'
import './links.css'

declare global {
  /**
   * Functions that open parts of the app, such as the contacts, for links written by the service.
   * Each is defined by another part of the app.
   */
  interface Window {
    qvOpenContacts?: () => void
    qvOpenProfile?: () => void
    qvOpenRoutines?: () => void
    qvOpenDrivePicker?: () => void
    qvRefreshDriveAccess?: () => void
  }
}

/**
 * A link in a finished answer. Links to generated files have a preview, and some other links
 * trigger an action in the app, such as opening the contacts.
 */
export function MessageLink(props: MarkdownLinkProps) {
  const { openFile } = useChatHost()
  const fileId = storedFileDownloadId(props.href)
  if (!fileId) return <LinkWithoutFilePreview {...props} />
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
export function LinkWithoutFilePreview(props: MarkdownLinkProps) {
  const { openConversation } = useChatHost()
  const { href, title, children } = props
  const panel = getPanelFromLink(href)
  const exportId = emailFormExportId(href)
  if (exportId) return <EmailFormExportResults key={exportId} uuid={exportId} />

  const threadId = getLinkedThreadId(href)
  if (threadId)
    return (
      <InAppLink href={href} title={title} onFollow={() => openConversation(threadId)}>
        {children}
      </InAppLink>
    )
  const action = panel ? PANEL_OPENERS[panel] : DRIVE_ACTIONS[href]
  if (!action) return <NewTabLink {...props} />
  return (
    <InAppLink href="#" title={title} isStyledAsButton={!panel} onFollow={action}>
      {children}
    </InAppLink>
  )
}

const PANEL_OPENERS = {
  contacts: () => window.qvOpenContacts?.(),
  profile: () => window.qvOpenProfile?.(),
  routines: () => window.qvOpenRoutines?.(),
}

function getPanelFromLink(href: string): keyof typeof PANEL_OPENERS | undefined {
  if (href === '#qv-open-contacts') return 'contacts'
  if (href === '#qv-open-profile') return 'profile'
  if (href === '#qv-open-routines' || href.includes('openRoutines=1')) return 'routines'
  return undefined
}

const DRIVE_ACTIONS: Readonly<Record<string, () => void>> = {
  '#qv-refresh-drive': () => window.qvRefreshDriveAccess?.(),
  '#qv-add-drive-files': () => window.qvOpenDrivePicker?.(),
}

interface ActionLinkProps {
  href: string
  title: string | undefined
  isStyledAsButton?: boolean
  onFollow: () => void
  children: ReactNode
}

function InAppLink({ href, title, isStyledAsButton, onFollow, children }: ActionLinkProps) {
  const handleClick = (event: MouseEvent) => {
    // If the user clicks with Ctrl, Cmd or Shift, let the browser open the conversation in another
    // tab or window.
    if (href !== '#' && (event.ctrlKey || event.metaKey || event.shiftKey)) return
    event.preventDefault()
    onFollow()
  }
  const link = { href, title, onClick: handleClick }
  return isStyledAsButton ? (
    <ButtonLink {...link} size="small" className="qv-link-button">
      {children}
    </ButtonLink>
  ) : (
    <a {...link} className="qv-link-action">
      {children}
    </a>
  )
}
