import type { PanelHost } from '../../../kit/panels/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { useHome } from '../../useHome.ts'

/** What opens when the user clicks a line or a button of a dashboard module. */
export type LinkTarget =
  /** `extra` is another value that some panels need, such as the type of a service request. */
  | { panel: string; id?: number | undefined; extra?: string | undefined }
  /** A page outside the app or a stored file, in a new tab. */
  | { link: string }
  /** Inserts the beginning of a message into the message field. The user completes it. */
  | { write: string }
  /** Lets the user choose a file to ask about ("attach") or to review ("full_review"). */
  | { file: 'attach' | 'full_review' }
  | { conversation: number }
  | { profile: keyof typeof PROFILE }
  | 'configure'
  | 'compare'
  | 'web_search'
  | 'deep_research'

const PROFILE = {
  news: { initialTab: 'news', initialSection: null },
  email: { initialTab: 'email', initialSection: null },
  accounts: { initialTab: 'profile', initialSection: 'email_accounts' },
  assistant: { initialTab: 'profile', initialSection: 'email_assistant' },
}

/**
 * Returns the click handler for a link target. Undefined if the target can't be opened, and for web
 * links, which are rendered as `<a>` elements.
 */
export type LinkActionFinder = (target: LinkTarget | undefined) => (() => void) | undefined

export function useLinkActionFinder(): LinkActionFinder {
  const { host, configure } = useHome()
  return (target) => getLinkAction(host, configure, target)
}

function getLinkAction(
  host: PanelHost,
  configure: () => void,
  target: LinkTarget | undefined,
): (() => void) | undefined {
  if (target === undefined) return undefined
  if (target === 'configure') return configure
  if (target === 'web_search') return () => emitAppEvent('quorvin:select-web-search')
  if (target === 'deep_research') return () => emitAppEvent('quorvin:select-deep-research')
  if (target === 'compare')
    return () => host.open('routine_edit', { subagentId: null, initialMode: 'compare' })
  if ('panel' in target) return host.linkTo(target.panel, target.id, target.extra)
  if ('write' in target) return () => host.prefill(target.write)
  if ('file' in target)
    return () => emitAppEvent('quorvin:dashboard-file-action', { mode: target.file })
  if ('conversation' in target) return () => host.openConversation(target.conversation)
  if ('profile' in target) return () => host.open('profile', PROFILE[target.profile])
  return undefined
}
