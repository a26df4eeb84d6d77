import type { ComponentType } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { CompanyDetail } from '../company.ts'
import { ProfileTab } from '../profile/ProfileTab.tsx'
import { lazyPart } from '../../../kit/ui/index.ts'
import type { ProfileForm } from './useProfile.ts'

export type TabId =
  | 'profile'
  | 'services'
  | 'products'
  | 'documents'
  | 'faq'
  | 'team'
  | 'agent'
  | 'review'
  | 'templates'

/** What a tab should show when it's opened from elsewhere. */
export interface TabOpening {
  /** Id of the document that "Contracts/Docs" should open. */
  documentId: number | null
  /** What "Document Templates" should start with, for example `create_estimate`. */
  templateAction: string | null
}

export interface TabProps {
  /** The saved company. Unsaved input is kept in the tab. */
  detail: CompanyDetail
  /** Kept in the editor, so that unsaved changes survive switching tabs. */
  profile: ProfileForm
  /** Reloads the company in the background after a save. */
  onSaved: () => void
  /** Shows a change of the company while it is being saved, and reverts it if that fails. */
  changeOptimistically: Loaded<CompanyDetail>['changeOptimistically']
  opening: TabOpening
  /** Called when the tab has processed `opening`. */
  onOpened: () => void
  /** Opens another tab. Asks about unsaved input in the current one first. */
  openTab: (tab: TabId, opening?: Partial<TabOpening>) => void
}

interface EditorTab {
  id: TabId
  label: string
  Tab: ComponentType<TabProps>
  /** Who can see the tab. Defaults to everyone who can edit the company. */
  isFor?: (detail: CompanyDetail) => boolean
}

const mayEdit = ({ can_edit, role }: CompanyDetail) => can_edit && role !== 'staff'

const OUTLINE = { shape: 'text' } as const

/**
 * Tabs of the company editor, in order. The code of a tab is loaded when it's opened: `lazyPart(()
 * => import('../services/ServicesTab.tsx'), OUTLINE)`.
 */
const EDITOR_TABS: readonly EditorTab[] = [
  { id: 'profile', label: 'Profile', Tab: ProfileTab },
  {
    id: 'services',
    label: 'Services',
    Tab: lazyPart(() => import('../services/ServicesTab.tsx'), OUTLINE),
  },
  {
    id: 'products',
    label: 'Products & Pricing',
    Tab: lazyPart(() => import('../products/ProductsTab.tsx'), OUTLINE),
  },
  {
    id: 'documents',
    label: 'Contracts/Docs',
    Tab: lazyPart(() => import('../documents/generated/DocumentsTab.tsx'), OUTLINE),
    isFor: (detail) => mayEdit(detail) || detail.role === 'staff',
  },
  {
    id: 'faq',
    label: 'FAQ',
    Tab: lazyPart(() => import('../faq/FaqTab.tsx'), OUTLINE),
  },
  {
    id: 'team',
    label: 'Team Contacts',
    Tab: lazyPart(() => import('../people/PeopleTab.tsx'), OUTLINE),
  },
  {
    id: 'agent',
    label: 'AI Agent',
    Tab: lazyPart(() => import('../agent/AgentTab.tsx'), OUTLINE),
    isFor: (detail) => mayEdit(detail) && detail.company.is_internal,
  },
  {
    id: 'review',
    label: 'Policies & Legal',
    Tab: lazyPart(() => import('../policies/PoliciesTab.tsx'), OUTLINE),
  },
  {
    id: 'templates',
    label: 'Document Templates',
    Tab: lazyPart(() => import('../documents/templates/TemplatesTab.tsx'), OUTLINE),
  },
]

/** A new company only has the profile, and staff only see the documents. */
export const tabsFor = (detail: CompanyDetail): readonly EditorTab[] =>
  EDITOR_TABS.filter(({ id, isFor = mayEdit }) =>
    detail.company.id ? isFor(detail) : id === 'profile',
  )
