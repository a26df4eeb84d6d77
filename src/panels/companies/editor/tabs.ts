import type { ComponentType } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { CompanyDetail } from '../company.ts'
import { ProfileTab } from '../profile/ProfileTab.tsx'
import { lazyPiece } from '../../../kit/ui/index.ts'
import { TabLoading } from './TabLoading.tsx'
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

/** What a tab is opened on. */
export interface TabOpening {
  /** The document that "Contracts/Docs" shows at once. */
  documentId: number | null
  /** What "Document Templates" begins with: `create_estimate`. */
  templateAction: string | null
}

export interface TabProps {
  /** The company as the service has it; what is typed stays with the tab. */
  detail: CompanyDetail
  /** Lives in the editor: it outlasts a change of tab. */
  profile: ProfileForm
  /** Reads the company anew after a write, without a word. */
  onSaved: () => void
  /** Shows a change of the company while it is being saved, and takes it back if that fails. */
  changeOptimistically: Loaded<CompanyDetail>['changeOptimistically']
  opening: TabOpening
  /** Has done what it was opened on. */
  onOpened: () => void
  /** Leads to another tab, asking first about what is typed in this one. */
  openTab: (tab: TabId, opening?: Partial<TabOpening>) => void
}

interface EditorTab {
  id: TabId
  label: string
  Tab: ComponentType<TabProps>
  /** Who sees it; otherwise those who may edit the company. */
  isFor?: (detail: CompanyDetail) => boolean
}

const mayEdit = ({ can_edit, role }: CompanyDetail) => can_edit && role !== 'staff'

/**
 * The tabs of the company editor, in their order. The code of one comes when it is opened:
 * `lazyPiece(() => import('../services/ServicesTab.tsx'), TabLoading)`.
 */
export const EDITOR_TABS: readonly EditorTab[] = [
  { id: 'profile', label: 'Profile', Tab: ProfileTab },
  {
    id: 'services',
    label: 'Services',
    Tab: lazyPiece(() => import('../services/ServicesTab.tsx'), TabLoading),
  },
  {
    id: 'products',
    label: 'Products & Pricing',
    Tab: lazyPiece(() => import('../products/ProductsTab.tsx'), TabLoading),
  },
  {
    id: 'documents',
    label: 'Contracts/Docs',
    Tab: lazyPiece(() => import('../documents/generated/DocumentsTab.tsx'), TabLoading),
    isFor: (detail) => mayEdit(detail) || detail.role === 'staff',
  },
  {
    id: 'faq',
    label: 'FAQ',
    Tab: lazyPiece(() => import('../faq/FaqTab.tsx'), TabLoading),
  },
  {
    id: 'team',
    label: 'Team Contacts',
    Tab: lazyPiece(() => import('../people/PeopleTab.tsx'), TabLoading),
  },
  {
    id: 'agent',
    label: 'AI Agent',
    Tab: lazyPiece(() => import('../agent/AgentTab.tsx'), TabLoading),
    isFor: (detail) => mayEdit(detail) && detail.company.is_internal,
  },
  {
    id: 'review',
    label: 'Policies & Legal',
    Tab: lazyPiece(() => import('../policies/PoliciesTab.tsx'), TabLoading),
  },
  {
    id: 'templates',
    label: 'Document Templates',
    Tab: lazyPiece(() => import('../documents/templates/TemplatesTab.tsx'), TabLoading),
  },
]

/** A new company has its profile alone, and the staff the documents. */
export const tabsFor = (detail: CompanyDetail): readonly EditorTab[] =>
  EDITOR_TABS.filter(({ id, isFor = mayEdit }) =>
    detail.company.id ? isFor(detail) : id === 'profile',
  )
