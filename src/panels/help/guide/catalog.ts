import type { HelpIconName } from '../HelpGuideIcon.tsx'
import { account } from './topics/account.ts'
import { communication } from './topics/communication.ts'
import { create } from './topics/create.ts'
import { integrations } from './topics/integrations.ts'
import { intelligence } from './topics/intelligence.ts'
import { productivity } from './topics/productivity.ts'

export interface HelpGuideCategory {
  id: string
  label: string
  title: string
  tagline: string
  topics: readonly HelpGuideTopic[]
}

export interface HelpGuideTopic {
  id: string
  title: string
  icon: HelpIconName
  intro: string
  subsections: readonly HelpGuideSubsection[]
  notes?: HelpGuideNotes
}

export interface HelpGuideSubsection {
  heading: string
  icon: HelpIconName
  /**
   * Example requests to the assistant. Users replace the text in brackets, as in "Draft a reply to
   * [Name]".
   */
  commands?: readonly HelpGuideCommand[]
  steps?: readonly string[]
  description?: string
  examples?: readonly string[]
}

export interface HelpGuideCommand {
  cmd: string
  note?: string
}

interface HelpGuideNotes {
  heading?: string
  lines: readonly string[]
}

/**
 * The categories of the help guide, with their topics. The first category has no topics, because
 * it's the start page.
 */
export const HELP_GUIDE_CATALOG: readonly HelpGuideCategory[] = [
  { id: 'start', label: 'Start Here', title: '', tagline: '', topics: [] },
  {
    id: 'communication',
    label: 'Communication',
    title: 'Communication',
    tagline: 'Email, team messages, and other ways to reach people',
    topics: communication,
  },
  {
    id: 'productivity',
    label: 'Productivity',
    title: 'Productivity',
    tagline: 'Keep your day, projects, and customers organized',
    topics: productivity,
  },
  {
    id: 'integrations',
    label: 'Integrations',
    title: 'Integrations',
    tagline: 'Use the services you already have, right from chat',
    topics: integrations,
  },
  {
    id: 'create',
    label: 'Create & Code',
    title: 'Create & Code',
    tagline: 'Create documents, images, videos, and code just by asking',
    topics: create,
  },
  {
    id: 'intelligence',
    label: 'QV Intelligence',
    title: 'Quorvin Intelligence',
    tagline: 'How Quorvin remembers, thinks, speaks, and listens',
    topics: intelligence,
  },
  {
    id: 'account',
    label: 'Account & Support',
    title: 'Account & Support',
    tagline: 'Your profile, settings, and help when something goes wrong',
    topics: account,
  },
]
