import type { ComponentType } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { CompanyDetail } from '../company.ts'
import { CompanyProfileTab } from '../profile/CompanyProfileTab.tsx'
import { lazySection } from '../../../kit/ui/index.ts'
import type { ProfileForm } from './useCompanyProfileForm.ts'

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

/** What a tab of the company editor should show when it's opened from elsewhere. */
export interface TabTarget {
  /** Id of the document that the "Contracts/Docs" tab should open. */
  documentId: number | null
  /** Action with which the "Document Templates" tab should start, for example `create_estimate`. */
  templateAction: string | null
}

export interface TabProps {
  /** The saved company, without unsaved input. Each tab keeps its own unsaved input. */
  detail: CompanyDetail
  /**
   * The form of the "Profile" tab. It is created outside of the tab, so that unsaved changes
   * survive switching tabs.
   */
  profile: ProfileForm
  /** Reloads the company in the background after a save. */
  onSaved: () => void
  /** Shows a change of the company while it is being saved, and reverts it if that fails. */
  changeOptimistically: Loaded<CompanyDetail>['changeOptimistically']
  tabTarget: TabTarget
  /** Called when the tab has processed `tabTarget`. */
  clearTabTarget: () => void
  /** Opens another tab. Asks about unsaved input in the current one first. */
  openTab: (tab: TabId, tabTarget?: Partial<TabTarget>) => void
}

interface EditorTab {
  id: TabId
  label: string
  Tab: ComponentType<TabProps>
  /**
   * Returns whether the user can see this tab of the company editor. By default, everyone who can
   * edit the company can see it.
   */
  isVisibleFor?: (detail: CompanyDetail) => boolean
}

const canEditCompany = ({ can_edit, role }: CompanyDetail) => can_edit && role !== 'staff'

const SKELETON = { shape: 'text' } as const

/** Tabs of the company editor, in order. The code of a tab is loaded when the tab is opened. */
const EDITOR_TABS: readonly EditorTab[] = [
  { id: 'profile', label: 'Profile', Tab: CompanyProfileTab },
  {
    id: 'services',
    label: 'Services',
    Tab: lazySection(() => import('../services/ServicesTab.tsx'), SKELETON),
  },
  {
    id: 'products',
    label: 'Products & Pricing',
    Tab: lazySection(() => import('../products/ProductsTab.tsx'), SKELETON),
  },
  {
    id: 'documents',
    label: 'Contracts/Docs',
    Tab: lazySection(() => import('../documents/generated/DocumentsTab.tsx'), SKELETON),
    isVisibleFor: (detail) => canEditCompany(detail) || detail.role === 'staff',
  },
  {
    id: 'faq',
    label: 'FAQ',
    Tab: lazySection(() => import('../faq/FaqTab.tsx'), SKELETON),
  },
  {
    id: 'team',
    label: 'Team Contacts',
    Tab: lazySection(() => import('../team-contacts/TeamContactsTab.tsx'), SKELETON),
  },
  {
    id: 'agent',
    label: 'AI Agent',
    Tab: lazySection(() => import('../agent/AgentTab.tsx'), SKELETON),
    isVisibleFor: (detail) => canEditCompany(detail) && detail.company.is_internal,
  },
  {
    id: 'review',
    label: 'Policies & Legal',
    Tab: lazySection(() => import('../policies/PoliciesTab.tsx'), SKELETON),
  },
  {
    id: 'templates',
    label: 'Document Templates',
    Tab: lazySection(() => import('../documents/templates/TemplatesTab.tsx'), SKELETON),
  },
]

/**
 * Returns the tabs of the company editor that the user can see. A new company only has the
 * "Profile" tab, and staff only see the documents.
 */
export const getVisibleCompanyTabs = (detail: CompanyDetail): readonly EditorTab[] =>
  EDITOR_TABS.filter(({ id, isVisibleFor = canEditCompany }) =>
    detail.company.id ? isVisibleFor(detail) : id === 'profile',
  )
