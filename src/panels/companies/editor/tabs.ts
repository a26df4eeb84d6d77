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

const OUTLINE = { shape: 'text' } as const

/**
 * The tabs of the company editor, in their order. The code of one comes when it is opened:
 * `lazyPart(() => import('../services/ServicesTab.tsx'), OUTLINE)`.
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

/** A new company has its profile alone, and the staff the documents. */
export const tabsFor = (detail: CompanyDetail): readonly EditorTab[] =>
  EDITOR_TABS.filter(({ id, isFor = mayEdit }) =>
    detail.company.id ? isFor(detail) : id === 'profile',
  )
