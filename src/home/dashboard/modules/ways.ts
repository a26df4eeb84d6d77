import type { PanelHost } from '../../../kit/panels/index.ts'
import { announce } from '../../../lib/events.ts'
import { useHome } from '../../useHome.ts'

/** Where a line or a button of a module leads. */
export type Way =
  | { panel: string; id?: number | undefined; extra?: string | undefined }
  /** A page outside of the app, or a stored file: a new tab. */
  | { link: string }
  /** The beginning of a message, which the user completes. */
  | { write: string }
  /** A file to choose. */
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

/** Gives what goes a way, or undefined for a place that is unknown. */
export type FindWay = (way: Way | undefined) => (() => void) | undefined

export function useWays(): FindWay {
  const { host, configure } = useHome()
  return (way) => findWay(host, configure, way)
}

function findWay(
  host: PanelHost,
  configure: () => void,
  way: Way | undefined,
): (() => void) | undefined {
  if (way === undefined) return undefined
  if (way === 'configure') return configure
  if (way === 'web_search') return () => announce('quorvin:select-web-search')
  if (way === 'deep_research') return () => announce('quorvin:select-deep-research')
  if (way === 'compare')
    return () => host.open('routine_edit', { subagentId: null, initialMode: 'compare' })
  if ('panel' in way) return host.linkTo(way.panel, way.id, way.extra)
  if ('write' in way) return () => host.prefill(way.write)
  if ('file' in way) return () => announce('quorvin:dashboard-file-action', { mode: way.file })
  if ('conversation' in way) return () => host.openConversation(way.conversation)
  if ('profile' in way) return () => host.open('profile', PROFILE[way.profile])
  // Links are drawn as links.
  return undefined
}
