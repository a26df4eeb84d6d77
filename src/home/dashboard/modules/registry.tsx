/*
 * Joins a title, an icon, a small row component and a larger card component into one descriptor
 * for each dashboard module, and finds a descriptor by its key. Where a module's content comes
 * from a selector, the selector is wrapped into a component here; other modules bring their own
 * row, card or both. The whole table is built once, when this code is first loaded, so the same
 * component functions serve every later render. The table itself stays private, and other code
 * gets a module through `getDashboardModule`, which also decides what an unknown key shows.
 */
import {
  Bell,
  BookText,
  Calendar,
  ChartColumn,
  ChartColumnIncreasing,
  CircleCheck,
  CircleDollarSign,
  ClipboardList,
  ClockArrowDown,
  Columns3,
  FileSearch,
  FileText,
  Folder,
  Funnel,
  Globe,
  History,
  Mail,
  Megaphone,
  Newspaper,
  RefreshCw,
  Search,
  ShoppingCart,
  Target,
  UserRoundPlus,
  Zap,
  type LucideIcon,
} from 'lucide-react'
import { ProviderIcon } from '../../../kit/icons/index.ts'
import { CalendarCard } from '../calendar/CalendarCard.tsx'
import { CalendarRow } from '../calendar/CalendarRow.tsx'
import { EmailActivityCard, EmailOverviewRow } from '../email/Email.tsx'
import { LeadsCard, LeadsRow } from '../leads/Leads.tsx'
import { SalesPerformanceCard, SalesPerformanceRow } from '../sales/SalesPerformance.tsx'
import { WorkToolCard, WorkToolRow } from '../work-tools/WorkTool.tsx'
import { ContactsCard, MarketIntelligenceCard } from './SearchCards.tsx'
import { FilesCard } from './FilesCard.tsx'
import { FinanceCard } from './FinanceCard.tsx'
import { createModuleCardComponent } from './ModuleCard.tsx'
import { createModuleRowComponent } from './ModuleRow.tsx'
import type { Module } from './moduleData.ts'
import { GoalsCard, GoalsRow } from './Goals.tsx'
import { QuickActionsCard, QuickActionsRow } from './QuickActions.tsx'
import { RoutinesCard } from './RoutinesCard.tsx'
import { RequestsCard, RequestsRow } from './ServiceRequests.tsx'
import * as business from './selectors/business.ts'
import * as departments from './selectors/departments.ts'
import * as documents from './selectors/documents.ts'
import * as updates from './selectors/updates.ts'
import * as personal from './selectors/personal.ts'
import * as publishing from './selectors/publishing.ts'

/**
 * Takes `Row` and `Card` as component functions, not as rendered elements, so the dashboard can
 * render them later with its own props. The results of `createModuleRowComponent` and
 * `createModuleCardComponent` must be made at load time, as they are here. If they were created
 * during a render, React would see a new component type each time, unmount the old one and lose
 * its state. The icon is hidden from screen readers because the title already names the module.
 * `refreshesItself` is left unset, so a module that needs it adds it by spreading the result, as
 * `quick_actions` does.
 */
const createDashboardModule = (
  title: string,
  Icon: LucideIcon,
  Row: Module['Row'],
  Card: Module['Card'],
): Module => ({
  title,
  icon: <Icon size={20} strokeWidth={1.8} aria-hidden="true" />,
  Row,
  Card,
})

/** Creates the module of a work tool such as Jira, which loads and refreshes its records itself. */
const createWorkToolDashboardModule = (name: string, title: string): Module => ({
  title,
  icon: <ProviderIcon provider={name} />,
  Row: WorkToolRow,
  Card: WorkToolCard,
  refreshesItself: true,
})

/**
 * Kept in its own constant because it is used twice: as the `blog` entry of the table and as the
 * replacement in `getDashboardModule`. It has to stand above `MODULES`, since the table reads it
 * while it is being built, and a `const` can't be read before its declaration has run.
 */
const BLOG = createDashboardModule(
  'Quorvin Blog',
  BookText,
  createModuleRowComponent(publishing.selectBlogRow),
  createModuleCardComponent(publishing.selectBlogCard),
)

/** All modules that the dashboard can show, by the keys that the service uses. */
const MODULES: Readonly<Record<string, Module>> = {
  email: createDashboardModule('Email & Priority', Mail, EmailOverviewRow, EmailActivityCard),
  calendar: createDashboardModule('Calendar', Calendar, CalendarRow, CalendarCard),
  daily_tasks: createDashboardModule(
    "Today's Focus",
    CircleCheck,
    createModuleRowComponent(personal.selectFocusRow),
    createModuleCardComponent(personal.selectFocusCard),
  ),
  reminders: createDashboardModule(
    'Reminders',
    Bell,
    createModuleRowComponent(personal.selectRemindersRow),
    createModuleCardComponent(personal.selectRemindersCard),
  ),
  quick_actions: {
    ...createDashboardModule('Quick Actions', Zap, QuickActionsRow, QuickActionsCard),
    refreshesItself: true,
  },
  recent_activity: createDashboardModule(
    'Recent Activity',
    History,
    createModuleRowComponent(personal.selectActivityRow),
    createModuleCardComponent(personal.selectActivityCard),
  ),
  files: createDashboardModule(
    'Files & Documents',
    Folder,
    createModuleRowComponent(personal.selectFilesRow),
    FilesCard,
  ),
  news: createDashboardModule(
    'News',
    Newspaper,
    createModuleRowComponent(personal.selectNewsRow),
    createModuleCardComponent(personal.selectNewsCard),
  ),
  goals: createDashboardModule('Goals', Target, GoalsRow, GoalsCard),
  plans: createDashboardModule(
    'Recent Plans',
    FileText,
    createModuleRowComponent(personal.selectPlansRow),
    createModuleCardComponent(personal.selectPlansCard),
  ),
  routines: createDashboardModule(
    'Routines',
    RefreshCw,
    createModuleRowComponent(business.selectRoutinesRow),
    RoutinesCard,
  ),
  service_requests: createDashboardModule(
    'Service Requests',
    ClipboardList,
    RequestsRow,
    RequestsCard,
  ),
  contacts_crm: createDashboardModule(
    'Contacts & CRM',
    UserRoundPlus,
    createModuleRowComponent(business.selectContactsRow),
    ContactsCard,
  ),
  sales: createDashboardModule(
    'Sales Pipeline',
    ChartColumnIncreasing,
    createModuleRowComponent(business.selectSalesRow),
    createModuleCardComponent(business.selectSalesCard),
  ),
  sales_performance: createDashboardModule(
    'Sales Performance',
    ChartColumn,
    SalesPerformanceRow,
    SalesPerformanceCard,
  ),
  lead_tracker: createDashboardModule('Lead Tracker', Funnel, LeadsRow, LeadsCard),
  market_intelligence: createDashboardModule(
    'Market Intelligence',
    Search,
    createModuleRowComponent(business.selectMarketRow),
    MarketIntelligenceCard,
  ),
  executive_operations: createDashboardModule(
    'Executive Operations',
    Columns3,
    createModuleRowComponent(departments.selectOperationsRow),
    createModuleCardComponent(departments.selectOperationsCard),
  ),
  marketing: createDashboardModule(
    'Marketing & Audience',
    Megaphone,
    createModuleRowComponent(departments.selectMarketingRow),
    createModuleCardComponent(departments.selectMarketingCard),
  ),
  finance: createDashboardModule(
    'Finance & Expenses',
    CircleDollarSign,
    createModuleRowComponent(departments.selectFinanceRow),
    FinanceCard,
  ),
  commerce: createDashboardModule(
    'Commerce & Purchasing',
    ShoppingCart,
    createModuleRowComponent(departments.selectCommerceRow),
    createModuleCardComponent(departments.selectCommerceCard),
  ),
  document_intelligence: createDashboardModule(
    'Document Intelligence',
    FileSearch,
    createModuleRowComponent(documents.selectReviewsRow),
    createModuleCardComponent(documents.selectReviewsCard),
  ),
  recent_updates: createDashboardModule(
    'Updates & Outputs',
    ClockArrowDown,
    createModuleRowComponent(updates.selectUpdatesRow),
    createModuleCardComponent(updates.selectUpdatesCard),
  ),
  jira: createWorkToolDashboardModule('jira', 'Jira'),
  jobnimbus: createWorkToolDashboardModule('jobnimbus', 'JobNimbus'),
  slack: createWorkToolDashboardModule('slack', 'Slack'),
  github: createWorkToolDashboardModule('github', 'GitHub'),
  mailchimp: createDashboardModule(
    'Mailchimp',
    Mail,
    createModuleRowComponent(publishing.selectMailchimpRow),
    createModuleCardComponent(publishing.selectMailchimpCard),
  ),
  website_posts: createDashboardModule(
    'Upcoming Website Posts',
    Globe,
    createModuleRowComponent(publishing.selectPostsRow),
    createModuleCardComponent(publishing.selectPostsCard),
  ),
  blog: BLOG,
}

/** Returns the module for a key. The blog replaces modules that the app doesn't know. */
export function getDashboardModule(name: string): Module & { name: string } {
  // A plain object also inherits names from `Object.prototype`. Without the `hasOwn` check, a key
  // such as `constructor` or `toString` would find an inherited function, count as a known module
  // and be returned without a title, a row or a card. With the check, such a key gives undefined
  // and is treated like any other unknown key.
  const knownModule = Object.hasOwn(MODULES, name) ? MODULES[name] : undefined
  // The returned `name` is the key of the module that is really shown, not always the one that was
  // asked for: `sales` comes back as `sales`, but an unknown `weather` comes back as `blog`. Two
  // different unknown keys therefore return the same name. The spread makes a new object on each
  // call and leaves the shared table entry unchanged, so compare results by `name` and not by
  // identity.
  return knownModule ? { ...knownModule, name } : { ...BLOG, name: 'blog' }
}
